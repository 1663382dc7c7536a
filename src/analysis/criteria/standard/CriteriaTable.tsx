import { isRecord } from '@/core/support/nested';
import { Table, useRecordPart } from '@/ui/kit';

interface Props {
  /** Where the rows are; of a map they are its `key` and `value`. */
  path: string;
  /** Heading by field. */
  columns: Record<string, string>;
}

/** Criteria that can be read but not changed here. An empty or missing value, 0 included, shows as "-". */
export function CriteriaTable({ path, columns }: Props) {
  const [value] = useRecordPart(path);
  const list = isRecord(value) ? Object.entries(value).map(([key, of]) => ({ key, value: of })) : value;
  const rows: Record<string, unknown>[] = Array.isArray(list) ? list.filter(isRecord) : [];
  return (
    <Table compact hoverable={false}>
      <Table.THead>
        <Table.Tr>
          {Object.entries(columns).map(([field, heading]) => (
            <Table.Th key={field}>{heading}</Table.Th>
          ))}
        </Table.Tr>
      </Table.THead>
      <Table.TBody>
        {rows.map((row, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the rows never change places
          <Table.Tr key={at}>
            {Object.keys(columns).map((field) => (
              <Table.Td key={field}>{String(row[field] || '-')}</Table.Td>
            ))}
          </Table.Tr>
        ))}
      </Table.TBody>
    </Table>
  );
}
