/*
 * Checks the labels of open models that share one name where neither file nor project alone tells
 * them all apart, so that numbers have to.
 */
import { expect, test } from 'vitest';
import { labelModels } from './labelModels';

test('a copy has the same number beside all open models as in the list of its project', () => {
  const copies = ['영업', '인사', '영업', ''].map((projectNm, i) => ({
    key: `${i}`,
    modelName: '판매',
    projectNm,
  }));
  const labelsOf = (models: typeof copies) => [...labelModels(models).values()];
  expect(labelsOf(copies)).toEqual(['판매 (영업 #1)', '판매 (인사 #1)', '판매 (영업 #2)', '판매 (#1)']);
  // Both copies left share one project, so the project drops out of the label.
  expect(labelsOf([copies[0], copies[2]])).toEqual(['판매 (#1)', '판매 (#2)']);
});

test('a file’s name stays with the only model from it, also when another file is opened twice', () => {
  const models = ['김민수', '이서연', '박지훈', '김민수', ''].map((sourceFileName, i) => ({
    key: `${i}`,
    modelName: '도서관',
    sourceFileName,
  }));
  expect([...labelModels(models).values()]).toEqual([
    '도서관 (김민수 #1)',
    '도서관 (이서연)',
    '도서관 (박지훈)',
    '도서관 (김민수 #2)',
    '도서관 (#1)',
  ]);
});
