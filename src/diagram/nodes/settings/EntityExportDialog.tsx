import { useMemo, useState } from 'react';
import { copyText } from '@/core/bus/copyText';
import { useAppSelector } from '@/core/state/store';
import { getEditionConfig } from '@/core/support/edition';
import {
  buildEntityDdlPreview,
  buildEntityExportTable,
  type ExportPreviewOptions,
} from '@/model/attributes/entityExport';
import { findAttrGroup } from '@/model/records/lookups';
import type { EntityNodeData } from '@/model/records/nodes';
import { Button, Checkbox, Table } from '@/ui/kit';
import { saveEntityBaseInfo } from './saveEntityBaseInfo';

const OPTIONS: { name: keyof ExportPreviewOptions; label: string }[] = [
  { name: 'drop', label: 'DROP' },
  { name: 'create', label: 'CREATE' },
  { name: 'pk', label: 'PK' },
  { name: 'comment', label: '주석' },
  { name: 'data', label: '데이터백업' },
];

const setAll = (isOn: boolean): ExportPreviewOptions => ({
  drop: isOn,
  create: isOn,
  pk: isOn,
  comment: isOn,
  data: isOn,
});

/** Shows an entity as the table it becomes, with the script that makes it. */
export function EntityExportDialog({ entityData }: { entityData: EntityNodeData }) {
  const group = useAppSelector((state) =>
    findAttrGroup(state.base.common.modelInfo.attrs, entityData.entityId),
  );
  const [options, setOptions] = useState(setAll(true));
  const [isSaving, setSaving] = useState(false);
  const table = useMemo(() => buildEntityExportTable(entityData, group?.items ?? []), [entityData, group]);
  const preview = buildEntityDdlPreview(table, options);
  const facts = [
    ['시스템명', table.systemName],
    ['DB명', table.dbName],
    ['스키마명', ''],
    ['논리명', table.logicalName],
    ['물리명', table.physicalName],
    ['뷰명칭', table.viewName],
  ];
  const values = Object.values(options);

  const save = async () => {
    setSaving(true);
    await saveEntityBaseInfo(table);
    setSaving(false);
  };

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
                <Table.Td>✓</Table.Td>
                <Table.Td>정상</Table.Td>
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
        <Button disabled title="준비 중인 기능입니다.">
          검증
        </Button>
        <Button disabled title="준비 중인 기능입니다.">
          스크립트
        </Button>
        <Button className="ms-auto" onClick={() => void copyText(preview)}>
          복사
        </Button>
      </footer>
    </section>
  );
}
