/*
 * Turns the results of searches and analyses into CSV text that the chat can offer as a file. Each
 * kind of result has a layout, which pairs a header with a function that makes the rows; `asTable`
 * picks the layout by the kind's name, puts the model's name before every row and writes the text.
 * Nothing compares a header with its rows, so a column has to be added, moved or removed in both
 * at the same place.
 */
import { type CsvCell, writeCsv } from '@/core/csv/writeCsv';
import type { ModelRecord } from '@/model/records/model';
import type { NormalizationResult } from './analyzeNormalization';
import type { DuplicateAttributeResult } from './duplicates';
import type { RelationshipInferenceResult } from './inferRelationships';
import {
  type AttributeSearchResult,
  type AttributeSummary,
  type EntityInfoResult,
  type EntitySearchResult,
  type ModelInfoResult,
  modelNameOf,
} from './queries';

/** What a result becomes as a table, without the column of the model's name that all begin with. */
interface Layout<Result> {
  /**
   * The column names in one text, which `asTable` splits at the commas. A name with a comma in it
   * would become two columns.
   */
  header: string;
  rows: (result: Result) => CsvCell[][];
}

/**
 * Lets an entry state its result type once, so that its callback is typed and `ResultOf` can read
 * the type back from the table.
 */
const layout = <Result>(header: string, rows: Layout<Result>['rows']): Layout<Result> => ({ header, rows });

const mark = ({ isIdentifier }: AttributeSummary) => (isIdentifier ? 'Y' : 'N');

/**
 * The keys are the search types that `asTable` accepts and returns. Nested results are flattened
 * to one row for each attribute, with the entity's cells repeated, so an entity without attributes
 * to list leaves no row. In `duplicate_attributes` an attribute whose logical and physical names
 * are both repeated appears twice, told apart by the kind column.
 */
const CSV_LAYOUTS = {
  attribute: layout<AttributeSearchResult[]>(
    '엔터티명,엔터티물리명,속성명,속성물리명,데이터타입,데이터길이,식별자여부',
    (entities) =>
      entities.flatMap(({ entityName, physicalName, matchedAttributes }) =>
        matchedAttributes.map((item) => [
          entityName,
          physicalName,
          item.attributeName,
          item.physicalName,
          item.dataType,
          item.dataLength,
          mark(item),
        ]),
      ),
  ),
  entity: layout<EntitySearchResult[]>('엔터티명,엔터티물리명,속성수,식별자수', (entities) =>
    entities.map((entity) => [
      entity.entityName,
      entity.physicalName,
      entity.attributeCount,
      entity.identifierCount,
    ]),
  ),
  infer_relationships: layout<RelationshipInferenceResult>(
    '소스엔터티,타겟엔터티,추천관계유형,신뢰도,점수,근거',
    ({ suggestions }) =>
      suggestions.map((found) => [
        found.sourceEntityName,
        found.targetEntityName,
        found.suggestedRelationType === 'IR' ? '식별관계' : '비식별관계',
        found.confidence,
        found.score,
        found.reasons.join('; '),
      ]),
  ),
  normalization: layout<NormalizationResult>('엔터티명,심각도,문제,제안', ({ suggestions }) =>
    suggestions.map((hint) => [hint.entity, hint.level, hint.issue, hint.suggestion]),
  ),
  model_info: layout<ModelInfoResult>('엔터티명,엔터티물리명,속성수', ({ entities }) =>
    entities.map((entity) => [entity.entityName, entity.physicalName, entity.attributeCount]),
  ),
  entity_info: layout<EntityInfoResult>(
    '엔터티명,속성명,속성물리명,데이터타입,데이터길이,식별자여부,설명',
    ({ entityName, attributes }) =>
      attributes.map((item) => [
        entityName,
        item.attributeName,
        item.physicalName,
        item.dataType,
        item.dataLength,
        mark(item),
        item.attributeDescription,
      ]),
  ),
  duplicate_attributes: layout<DuplicateAttributeResult[]>(
    '엔터티명,엔터티물리명,중복유형,중복된이름,중복수,속성논리명,속성물리명,데이터타입,식별자여부',
    (entities) =>
      entities.flatMap(({ entityName, physicalName, logicalDuplicates, physicalDuplicates }) =>
        [
          ...logicalDuplicates.map((group) => ({ ...group, kind: '논리명' })),
          ...physicalDuplicates.map((group) => ({ ...group, kind: '물리명' })),
        ].flatMap(({ kind, duplicateName, count, attributes }) =>
          attributes.map((item) => [
            entityName,
            physicalName,
            kind,
            duplicateName,
            count,
            item.attributeName,
            item.physicalName,
            item.dataType,
            mark(item),
          ]),
        ),
      ),
  ),
};

type Layouts = typeof CSV_LAYOUTS;
/**
 * Ties the result to the name: a call with `entity_info` compiles only with an `EntityInfoResult`.
 */
type ResultOf<Name extends keyof Layouts> = Layouts[Name] extends Layout<infer Result> ? Result : never;

/** What the chat needs to offer a result as a file: its kind and, when there are rows, the text of the file. */
export function asTable<Name extends keyof Layouts>(
  searchType: Name,
  model: Pick<ModelRecord, 'modelName'>,
  result: ResultOf<Name>,
): { searchType: Name; csvContent?: string } {
  // The compiler can't see that a name and its layout belong together.
  const { header, rows } = CSV_LAYOUTS[searchType] as unknown as Layout<ResultOf<Name>>;
  // The model's name becomes the first cell, to match the 모델명 that is put before the header below.
  // An entity with three attributes gives three rows that all begin with it.
  const cells = rows(result).map((row) => [modelNameOf(model), ...row]);
  // Without rows the key `csvContent` is left out altogether, so there is no file with nothing but
  // a header.
  return cells.length > 0
    ? { searchType, csvContent: writeCsv(['모델명', ...header.split(',')], cells) }
    : { searchType };
}
