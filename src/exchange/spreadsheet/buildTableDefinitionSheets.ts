/*
 * Turns a model into four lists of rows under Korean headings: an overview, tables, columns and
 * lines. Named attributes and table names are first gathered in maps by table id, from which the
 * lists and the helpers for lines draw, so counts, rows and keys agree with each other. Names are
 * for the reader; the ids beside them let a later import find a column or key again after somebody
 * has renamed it. Sheets get their names by position, so the order of the lists matters.
 */
import { physicalNameIn } from '@/model/attributes/nameColumns';
import { writeSize } from '@/model/attributes/typeText';
import { type AttrItem, isNamed } from '@/model/records/attributes';
import type { DiagramEdge } from '@/model/records/edges';
import type { ModelRecord } from '@/model/records/model';
import { type EntityBox, isEntity, isMemo } from '@/model/records/nodes';
import { carriesLine, findKey, isConfirmed } from '@/model/relationships/carriedKeys';
import { isLeftByChoice } from '@/model/relationships/exclusiveKeys';
import { columnIdOf } from './columnIds';
import { type SheetRow, UNCONFIRMED } from './sheets';

/**
 * A flag may also be the text 'true'; the text 'false' counts as no.
 */
const isTrue = (flag: unknown): boolean => flag === true || flag === 'true';
const yesOrNo = (flag: unknown): string => (flag ? 'Y' : 'N');

/** The table specification: what people read about the model. */
export function buildTableDefinitionSheets(model: ModelRecord, today = new Date()): SheetRow[][] {
  const 모델명 = model.modelName;
  const tables = model.nodes.filter(isEntity);
  // Attributes without a name are left out here, and thereby from the rows, the counts and the
  // keys of lines.
  const itemsOf = new Map(model.attrs.map((group) => [group.entityId, group.items.filter(isNamed)]));
  const namesOf = new Map(tables.map((node) => [node.id, namesOfTable(node)]));
  const lineCounts = new Map<string, number>();
  for (const { source, target } of model.edges) {
    // The Set lets a line from a table to itself count once, not twice.
    for (const id of new Set([source, target])) lineCounts.set(id, (lineCounts.get(id) ?? 0) + 1);
  }
  return [
    [
      {
        프로젝트명: model.projectNm ?? '',
        모델명,
        '모델 설명': model.modelDescription ?? '',
        '총 테이블 수': tables.length,
        '총 컬럼 수': [...itemsOf.values()].reduce((sum, items) => sum + items.length, 0),
        '총 관계 수': model.edges.length,
        '메모 수': model.nodes.filter(isMemo).length,
        작성일: today.toLocaleDateString('ko-KR'),
      },
    ],
    tables.map((node, i) => {
      // A table may have no group of attributes; it is still listed, with 0 columns.
      const items = itemsOf.get(node.id) ?? [];
      const names = namesOfTable(node);
      return {
        번호: i + 1,
        모델명,
        '테이블 ID': node.id,
        논리명: names.logical,
        물리명: names.physical,
        설명: node.data.entityDescription ?? '',
        '컬럼 수': items.length,
        'PK 수': items.filter((item) => item.isIdentifier).length,
        '관계 수': lineCounts.get(node.id) ?? 0,
      };
    }),
    tables
      .flatMap((node) => (itemsOf.get(node.id) ?? []).map((item, i) => ({ item, order: i + 1, id: node.id })))
      .map(({ item, order, id }, i) => ({
        번호: i + 1,
        모델명,
        '테이블 논리명': namesOf.get(id)?.logical,
        '테이블 물리명': namesOf.get(id)?.physical,
        '컬럼 순서': order,
        '컬럼 논리명': item.text ?? '',
        '컬럼 물리명': physicalNameIn(itemsOf.get(id) ?? [], item),
        '데이터 타입': item.dataType ?? '',
        길이: lengthOf(item),
        PK: yesOrNo(item.isIdentifier),
        'Not Null': yesOrNo(item.isNotNull && !isLeftByChoice(item, model.exclusiveGroups)),
        기본값: item.defaultValue ?? '',
        설명: item.description ?? '',
        '컬럼 ID': columnIdOf(item),
      })),
    model.edges.map((line, i) => ({
      번호: i + 1,
      모델명,
      '관계 ID': line.id,
      '부모 테이블 논리명': namesOf.get(line.source)?.logical ?? '',
      '부모 테이블 물리명': namesOf.get(line.source)?.physical ?? '',
      '자식 테이블 논리명': namesOf.get(line.target)?.logical ?? '',
      '자식 테이블 물리명': namesOf.get(line.target)?.physical ?? '',
      '관계 유형':
        (isTrue(line.data?.isIdenRel) ? '식별' : '비식별') + (isConfirmed(line) ? '' : ` (${UNCONFIRMED})`),
      'Null 허용': yesOrNo(isOptional(line, itemsOf, model)),
      ...keyCells(line, itemsOf),
    })),
  ];
}

/** Whether a row of the child may do without this parent. */
function isOptional(
  line: DiagramEdge,
  itemsOf: ReadonlyMap<string, AttrItem[]>,
  { exclusiveGroups }: ModelRecord,
): boolean {
  // The key of an identifying line belongs to the child's identifier, which can't stay empty.
  if (isTrue(line.data?.isIdenRel)) return false;
  const keys = itemsOf.get(line.target)?.filter((item) => carriesLine(item, line.id)) ?? [];
  // One key that an exclusive choice may leave empty is enough, even where nullCheck says nothing.
  return isTrue(line.data?.nullCheck) || keys.some((key) => isLeftByChoice(key, exclusiveGroups));
}

/**
 * All keys of a line, in the order of the identifiers that they refer to, by their names and by ids that outlive these:
 * readers find them by both.
 */
function keyCells(line: DiagramEdge, itemsOf: ReadonlyMap<string, AttrItem[]>): SheetRow {
  const [parents, children] = [line.source, line.target].map((id) => itemsOf.get(id) ?? []);
  // Walking through the parent's columns gives the keys their order. An empty list drops the
  // columns that are no identifiers, and identifiers for which the child has no key.
  const keys = parents.flatMap((identifier) => {
    const key = identifier.isIdentifier && findKey(line, children, identifier);
    return key ? { name: key.text, ids: `${columnIdOf(identifier)}=${columnIdOf(key)}` } : [];
  });
  // Two keys A and B give "A, B" and, beside it, two pairs of ids, each with the identifier before
  // "=" and the key behind it. A line without keys shows its own label instead.
  return {
    레이블: keys.map(({ name }) => name).join(', ') || (line.data?.label ?? ''),
    '키 컬럼 ID': keys.map(({ ids }) => ids).join(', '),
  };
}

/** "7,4": people write the precision behind the length. A length alone is a number, by which the sheet can be sorted. */
function lengthOf(item: AttrItem): string | number {
  const size = writeSize(item);
  // "10" becomes the number 10, while "7,4" and an empty size don't match and stay text.
  return /^\d+$/.test(size) ? Number(size) : size;
}

const namesOfTable = ({ data }: EntityBox) => ({
  logical: data.entityName ?? '',
  physical: data.physicalName ?? '',
});
