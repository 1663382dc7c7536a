/*
 * Turns a term dictionary into three sheets: its totals, a row for each term, and a row for each
 * place of use. Cells are plain arrays without keys, so their order has to follow that of the
 * width tables.
 */
import { summarySheet, tableSheet } from '@/analysis/results/resultSheets';
import type { Sheet } from '@/exchange/spreadsheet/sheets';
import type { TermCandidateEntry } from './records';

const TERM_WIDTHS = { 용어논리명: 30, 용어물리명: 30, 사용위치목록: 80, 사용횟수: 10 };
/**
 * A term used in two places fills two rows of this table, with its names repeated in both.
 */
const PLACE_WIDTHS = {
  모델명: 20,
  용어논리명: 25,
  용어물리명: 25,
  테이블논리명: 30,
  테이블물리명: 30,
  속성논리명: 25,
  속성물리명: 25,
};

/** A dictionary as the sheets of a workbook: what it comes to, its terms, and every place that uses one. */
export const termSheets = (dictionary: TermCandidateEntry[], modelName: string): Sheet[] => [
  summarySheet('용어 후보 사전', {
    모델명: modelName || '미지정',
    '총 용어 수': dictionary.length,
    '총 사용 횟수': countUsages(dictionary),
  }),
  tableSheet(
    '용어사전',
    TERM_WIDTHS,
    dictionary.map((entry) => [
      entry.logicalName,
      entry.physicalName,
      entry.usageLocationString,
      entry.usageCount,
    ]),
  ),
  tableSheet(
    '상세사용위치',
    PLACE_WIDTHS,
    dictionary.flatMap(({ logicalName, physicalName, usageLocations }) =>
      usageLocations.map((place) => [
        place.modelName,
        logicalName,
        physicalName,
        place.entityLogicalName,
        place.entityPhysicalName,
        place.attrLogicalName,
        place.attrPhysicalName,
      ]),
    ),
  ),
];

/**
 * Adds up the stored counts, not the lengths of `usageLocations`; counts of 2, 1, 1 and 1 give 5,
 * an empty dictionary 0.
 */
export const countUsages = (dictionary: TermCandidateEntry[]): number =>
  dictionary.reduce((sum, { usageCount }) => sum + usageCount, 0);
