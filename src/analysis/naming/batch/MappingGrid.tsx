/*
 * Draws one row per attribute field, where the user sets whether the field is a key, whether it is
 * corrected, from which column of the file and in which mode. The grid keeps no state of its own:
 * an edit builds a new setup and hands it to `onChange`, and the next render shows it. Columns of
 * the file are known by their position, counted from 0, not by their name. Without a file the
 * column choice is missing and corrections can't be turned on, but keys can still be chosen.
 */
import { Eraser, WandSparkles } from 'lucide-react';
import { tellUser } from '@/core/bus/tellUser';
import { Button, Checkbox, Radio, Select, Table } from '@/ui/kit';
import {
  ATTRIBUTE_BATCH_COLUMNS,
  type AttributeBatchRow,
  type BatchColumn,
  textOfValue,
} from './batchColumns';
import { uploadIn } from './batchUpload';
import { type BatchSetup, type FieldMapping, type MappingMode, mapByName, mappingOf } from './records';

interface Props {
  setup: BatchSetup;
  /** An attribute of the model, to show what stands in each field. */
  example: AttributeBatchRow | undefined;
  /**
   * Gets the whole setup with the edit in it, not just the part that changed.
   */
  onChange: (setup: BatchSetup) => void;
}

/** Lets the user say by what attributes are found, and which column corrects which field. */
export function MappingGrid({ setup, example, onChange }: Props) {
  const upload = setup.file && uploadIn(setup.file);
  const columns = upload?.columns;
  // The position is the value, so two columns of the same name remain separate choices. An unnamed
  // column at position 2 is shown as "(빈 컬럼 3)".
  const options = columns?.map((name, value) => ({ value, label: name || `(빈 컬럼 ${value + 1})` }));
  return (
    <Table compact hoverable={false} className="batch-grid">
      <Table.THead>
        <Table.Tr>
          <Table.Th>비교키</Table.Th>
          <Table.Th>수정</Table.Th>
          <Table.Th>필드명</Table.Th>
          <Table.Th>모델값 예시</Table.Th>
          {columns && <Table.Th>CSV값 예시</Table.Th>}
          <Table.Th>{columns ? 'CSV 컬럼 매핑' : '(CSV 업로드 필요)'}</Table.Th>
          <Table.Th>모드</Table.Th>
        </Table.Tr>
      </Table.THead>
      <Table.TBody>
        {ATTRIBUTE_BATCH_COLUMNS.map((column) => (
          <MappingRow
            key={column.key}
            column={column}
            setup={setup}
            options={options}
            example={example}
            onChange={onChange}
          />
        ))}
      </Table.TBody>
    </Table>
  );
}

interface RowProps extends Props {
  column: BatchColumn;
  /**
   * Undefined as long as there is no file.
   */
  options: { value: number; label: string }[] | undefined;
}

/**
 * The whole text is also in the title, for values too long for the cell.
 */
const Example = ({ value }: { value: string | number | boolean | undefined }) => {
  const text = textOfValue(value);
  return (
    <Table.Td className="batch-example" title={text}>
      {text || '-'}
    </Table.Td>
  );
};

function MappingRow({ column, setup, options, example, onChange }: RowProps) {
  const { key, label, canBeKey, canBeModified, canBeMerged } = column;
  const { keyFields, fieldMappings, file } = setup;
  const upload = file && uploadIn(file);
  const mapping = mappingOf(setup, key);
  const { csvColumn, enabled, mode } = mapping;
  const isKey = keyFields.includes(key);
  // A key finds the attribute, so it isn't corrected at the same time. `enabled` itself stays as
  // it was, and the correction is back once the field is no longer a key.
  const isCorrected = enabled && !isKey;
  // Changes the mapping of this field and leaves those of the others alone.
  const map = (fields: Partial<FieldMapping>) =>
    onChange({ ...setup, fieldMappings: { ...fieldMappings, [key]: { ...mapping, ...fields } } });
  const mapAutomatically = () => {
    const found = mapByName(setup, upload?.columns ?? [], key);
    // Compared with undefined because 0 is a column too, the first one. When no name fits, the
    // setup stays as it is and the user is told.
    if (found.csvColumn !== undefined) return map(found);
    tellUser(`'${label}'과 일치하는 CSV 컬럼을 찾을 수 없습니다.`, 'warning');
  };
  // Turning a correction off keeps its column, so that turning it on again restores it. Without a
  // column one is looked for by name first, and if none is found the box stays unticked.
  const turnCorrection = () => {
    if (enabled) map({ enabled: false });
    else if (csvColumn === undefined) mapAutomatically();
    else map({ enabled: true });
  };
  // A new key goes to the end, so the keys stand in the order in which they were ticked.
  const turnKey = () =>
    onChange({
      ...setup,
      keyFields: isKey ? keyFields.filter((field) => field !== key) : [...keyFields, key],
    });

  // The example from the file is taken from its first row. Without a column the index is -1, where
  // an array has nothing, so "-" is shown. Choosing a column turns the correction on where the
  // field can be modified; a field that can only be a key just gets its column. Erasing the column
  // turns the correction off too, since it would have no source. The mode can be set only while
  // the field is corrected.
  return (
    <Table.Tr className={isKey ? 'batch-key' : isCorrected ? 'batch-corrected' : undefined}>
      <Table.Td>
        <Checkbox aria-label={`${label} 비교키`} checked={isKey} disabled={!canBeKey} onChange={turnKey} />
      </Table.Td>
      <Table.Td>
        <Checkbox
          aria-label={`${label} 수정`}
          checked={isCorrected}
          disabled={!canBeModified || !options || isKey}
          onChange={turnCorrection}
        />
      </Table.Td>
      <Table.Td>{label}</Table.Td>
      <Example value={example?.[key]} />
      {upload && <Example value={upload.rows[0]?.[csvColumn ?? -1]} />}
      <Table.Td>
        {options ? (
          <div className="batch-mapping">
            <Select
              size="xs"
              className="grow"
              aria-label={`${label} CSV 컬럼`}
              placeholder="-- 선택 --"
              options={options}
              value={options.find(({ value }) => value === csvColumn) ?? null}
              onChange={(option) => option && map({ csvColumn: option.value, enabled: !!canBeModified })}
            />
            <Button
              size="xs"
              variant="plain"
              icon={<Eraser />}
              aria-label={`${label} 매핑 삭제`}
              title="매핑 삭제"
              disabled={csvColumn === undefined}
              onClick={() => map({ csvColumn: undefined, enabled: false })}
            />
            <Button
              size="xs"
              variant="plain"
              icon={<WandSparkles />}
              aria-label={`${label} 자동 매핑`}
              title="자동 매핑"
              onClick={mapAutomatically}
            />
          </div>
        ) : (
          '-'
        )}
      </Table.Td>
      <Table.Td>
        {canBeMerged ? (
          <Radio.Group
            value={mode}
            onChange={(next: MappingMode) => map({ mode: next })}
            disabled={!isCorrected}
            aria-label={`${label} 모드`}
          >
            <Radio value="replace">대체</Radio>
            <Radio value="add" title="모델값[csv값] 형태로 병합">
              병합
            </Radio>
          </Radio.Group>
        ) : (
          canBeModified && <span className="text-quiet">대체</span>
        )}
      </Table.Td>
    </Table.Tr>
  );
}
