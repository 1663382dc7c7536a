import { isRecord } from '@/core/support/nested';
import { UserError } from '@/core/support/UserError';
import type { ModelRecord } from '@/model/records/model';
import { identityOf } from '@/model/records/model';
import type { TargetEntity } from './matchColumns';
import type { QualityColumnMapping, QualityImportSelection } from './records';
import { type SourceColumn, sourceKey } from './sourceColumns';

const textOf = (value: unknown): string => (typeof value === 'string' ? value : '');

/** The mappings as a file, so that they serve again for a later survey of the same tables. */
export function writeMappingFile(
  mappings: QualityColumnMapping[],
  { dataSource, csvFile }: QualityImportSelection,
  model: ModelRecord,
): string {
  const file = {
    version: '1.0',
    createdAt: new Date().toISOString(),
    sourceInfo: { fileName: csvFile?.name ?? '품질조사 결과', dataSource },
    targetInfo: { modelName: model.modelName, modelKey: identityOf(model) },
    mappings: mappings.map(({ sourceTable, sourceColumn, target, matchType }) => ({
      sourceTable,
      sourceColumn,
      targetModelKey: target?.modelKey ?? null,
      targetEntityId: target?.entityId ?? null,
      targetAttrId: target?.attrId ?? null,
      matchType,
    })),
  };
  return JSON.stringify(file, null, 2);
}

/**
 * The mappings in a file for the columns there are. Targets that no open model has are left out: others are looked
 * for, or chosen by the user. A model may have another key by now, so a single one with these ids is taken for it.
 */
export function readMappingFile(
  text: string,
  columns: SourceColumn[],
  targets: TargetEntity[],
): QualityColumnMapping[] {
  let file: unknown;
  try {
    file = JSON.parse(text);
  } catch {
    throw new UserError('매핑 파일 파싱 오류: JSON 형식이 아닙니다.');
  }
  if (!isRecord(file) || !Array.isArray(file.mappings)) {
    throw new UserError('매핑 파일 파싱 오류: 잘못된 매핑 파일 형식입니다.');
  }
  const known = new Set(columns.map(({ key }) => key));
  const mappings = file.mappings.filter(isRecord).map((entry): QualityColumnMapping => {
    const [entityId, attrId] = [textOf(entry.targetEntityId), textOf(entry.targetAttrId)];
    const found = targets.filter(
      (entity) =>
        entity.entityId === entityId && (!attrId || entity.attributes.some(({ id }) => id === attrId)),
    );
    const entity =
      found.find(({ modelKey }) => modelKey === entry.targetModelKey) ??
      (found.length === 1 ? found[0] : undefined);
    return {
      sourceTable: textOf(entry.sourceTable),
      sourceColumn: textOf(entry.sourceColumn),
      target: entity && { modelKey: entity.modelKey, entityId, attrId: attrId || undefined },
      matchType: entry.matchType === 'auto' ? 'auto' : 'manual',
    };
  });
  const fitting = mappings.filter((mapping) =>
    known.has(sourceKey(mapping.sourceTable, mapping.sourceColumn)),
  );
  if (fitting.length === 0) throw new UserError('매핑 파일의 항목과 일치하는 조사 결과가 없습니다.');
  return fitting;
}
