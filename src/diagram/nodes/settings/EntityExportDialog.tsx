/*
 * Turns an entity and its attributes into an export table, shows the columns with the result of a
 * name check, and previews the script for the chosen options. Table, preview and faults are
 * derived while rendering; the state holds just the options, the time of the script, and two flags
 * for saving and for the summary. Saving sends the table, whereas download and copy both go
 * through take, which builds the script again with a fresh time.
 */
import { useMemo, useState } from 'react';
import { copyText } from '@/core/bus/copyText';
import { saveScript } from '@/core/host/saveScript';
import { useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import { checkExportNames } from '@/model/attributes/checkExportNames';
import {
  buildEntityDdlPreview,
  buildEntityExportTable,
  type ExportPreviewOptions,
} from '@/model/attributes/entityExport';
import { findAttrGroup } from '@/model/records/lookups';
import type { EntityNodeData } from '@/model/records/nodes';
import { Button, Checkbox, Table } from '@/ui/kit';
import { saveEntityBaseInfo } from './saveEntityBaseInfo';

/**
 * The order here is the order of the checkboxes. The type ties each name to a real option but
 * doesn't notice one left out.
 */
const OPTIONS: { name: keyof ExportPreviewOptions; label: string }[] = [
  { name: 'drop', label: 'DROP' },
  { name: 'create', label: 'CREATE' },
  { name: 'pk', label: 'PK' },
  { name: 'comment', label: '주석' },
  { name: 'data', label: '데이터백업' },
];

/**
 * Serves both the start, with everything on, and the 전체 checkbox. It returns a new object each
 * time, so React sees a change.
 */
const setAll = (isOn: boolean): ExportPreviewOptions => ({
  drop: isOn,
  create: isOn,
  pk: isOn,
  comment: isOn,
  data: isOn,
});

/**
 * Joins what was found into one line: a fault in the table name and two faulty columns give both
 * parts with a space between. Without faults both parts are falsy, the joined text is empty and
 * the all-clear takes its place.
 */
function describeFaults({ table, columns }: ReturnType<typeof checkExportNames>): string {
  const found = [table && `테이블명: ${table}`, columns.size > 0 && `컬럼 ${columns.size}개를 확인하세요.`];
  return found.filter(Boolean).join(' ') || '모든 이름이 정상입니다.';
}

/** Shows an entity as the table it becomes, with the script that makes it. */
export function EntityExportDialog({ entityData }: { entityData: EntityNodeData }) {
  // May find no group; the table is then built from an empty list of attributes.
  const group = useAppSelector((state) =>
    findAttrGroup(state.base.common.modelInfo.attrs, entityData.entityId),
  );
  const [options, setOptions] = useState(setAll(true));
  const [isSaving, setSaving] = useState(false);
  const table = useMemo(() => buildEntityExportTable(entityData, group?.items ?? []), [entityData, group]);
  // Kept in state so that the preview doesn't change its time with each render; it moves on only
  // when a script is taken away.
  const [madeAt, setMadeAt] = useState(() => new Date());
  const preview = buildEntityDdlPreview(table, options, madeAt);
  // Checked on every render, so the marks in the table are there from the start; the 검증 button
  // merely reveals the summary below.
  const faults = checkExportNames(table);
  const [isSummed, setSummed] = useState(false);
  const facts = [
    ['시스템명', table.systemName],
    ['DB명', table.dbName],
    ['스키마명', ''],
    ['논리명', table.logicalName],
    ['물리명', table.physicalName],
    ['뷰명칭', table.viewName],
  ];
  // Feeds the 전체 checkbox: five times true checks it, a mixture such as four of five makes it
  // indeterminate, none leaves it empty. The box for data can be changed by itself only while DROP
  // is on.
  const values = Object.values(options);

  const save = async () => {
    setSaving(true);
    // Saves the table as built from the entity, whatever options are ticked. The button shows its
    // loading state until this is done.
    await saveEntityBaseInfo(table);
    setSaving(false);
  };

  /** Whoever takes a script away may run it after an earlier one: its copy of the data needs a name of its own. */
  const take = (): string => {
    // One value serves the state and the script. setMadeAt takes effect with the next render, so
    // the preview at hand still bears the earlier time; building from now gives the caller the
    // same script that the preview will show next.
    const now = new Date();
    setMadeAt(now);
    return buildEntityDdlPreview(table, options, now);
  };

  // An empty preview disables both download and copy. A table without a resolved physical name is
  // saved under the name table.
  return (
    <section className="entity-export">
      <header>
        <dl>
          {facts.map(([label, value]) => (
            <div key={label}>
              <dt>{label}</dt>
              <dd>{value}</dd>
            </div>
          ))}
        </dl>
        <div className="entity-export-options">
          <Checkbox
            checked={values.every(Boolean)}
            indeterminate={values.some(Boolean) && !values.every(Boolean)}
            onChange={(isOn) => setOptions(setAll(isOn))}
          >
            전체
          </Checkbox>
          {OPTIONS.map(({ name, label }) => (
            <Checkbox
              key={name}
              checked={options[name]}
              disabled={name === 'data' && !options.drop}
              onChange={(isOn) => setOptions({ ...options, [name]: isOn })}
            >
              {label}
            </Checkbox>
          ))}
        </div>
      </header>
      <div className="entity-export-body">
        <Table compact>
          <Table.THead>
            <Table.Tr>
              {[
                '논리명',
                '물리명',
                '순서',
                '식별자여부',
                '데이터타입내용',
                '범용테이블컬럼명',
                '점검결과',
                '점검결과내용',
              ].map((title) => (
                <Table.Th key={title}>{title}</Table.Th>
              ))}
            </Table.Tr>
          </Table.THead>
          <Table.TBody>
            {table.columns.map((column) => (
              <Table.Tr key={column.id}>
                <Table.Td>{column.logicalName}</Table.Td>
                <Table.Td>{column.physicalName}</Table.Td>
                <Table.Td>{column.order}</Table.Td>
                <Table.Td>{column.isIdentifier ? 'Y' : 'N'}</Table.Td>
                <Table.Td>{column.dataType}</Table.Td>
                <Table.Td>{column.univtblColNm}</Table.Td>
                <Table.Td>{faults.columns.has(column.id) ? '✕' : '✓'}</Table.Td>
                <Table.Td>{faults.columns.get(column.id) ?? '정상'}</Table.Td>
              </Table.Tr>
            ))}
          </Table.TBody>
        </Table>
        <pre>{preview}</pre>
      </div>
      <footer>
        <Button
          variant="solid"
          loading={isSaving}
          disabled={getEditionConfig().isStandalone}
          title={getEditionConfig().isStandalone ? '서버에 연결된 환경에서만 사용할 수 있습니다.' : undefined}
          onClick={() => void save()}
        >
          기준저장
        </Button>
        <Button onClick={() => setSummed(true)}>검증</Button>
        <Button
          disabled={!preview}
          onClick={() => void saveScript(take(), table.resolvedPhysicalName || 'table')}
        >
          스크립트
        </Button>
        {isSummed && <p role="status">{describeFaults(faults)}</p>}
        <Button className="ms-auto" disabled={!preview} onClick={() => void copyText(take())}>
          복사
        </Button>
      </footer>
    </section>
  );
}
