/*
 * Shows one small table twice, as it comes and with asElement set to div, and a pager with and
 * without rows to count.
 */
import { Pagination, Table } from '@/ui/kit';
import { Section } from './Section';

/**
 * Cells stand in the order of the headings. The first cell is the row's key and each text is its
 * cell's key, so first cells must differ between rows, and texts within a row.
 */
const ROWS = [
  ['고객', '고객번호', '98%'],
  ['주문', '주문번호', '91%'],
  ['주문상품', '주문번호 + 상품번호', '76%'],
];

function TableSample({ asElement }: { asElement?: 'div' }) {
  return (
    <Table compact asElement={asElement}>
      <Table.THead>
        <Table.Tr>
          <Table.Th>
            <span className="flex items-center gap-1">
              엔터티 <Table.Sorter sort="asc" />
            </span>
          </Table.Th>
          <Table.Th>
            <span className="flex items-center gap-1">
              후보 식별자 <Table.Sorter />
            </span>
          </Table.Th>
          <Table.Th>유일성</Table.Th>
        </Table.Tr>
      </Table.THead>
      <Table.TBody>
        {ROWS.map((cells) => (
          <Table.Tr key={cells[0]}>
            {cells.map((cell) => (
              <Table.Td key={cell}>{cell}</Table.Td>
            ))}
          </Table.Tr>
        ))}
      </Table.TBody>
    </Table>
  );
}

/**
 * 200 rows at 10 a page make 20 pages, so page 8 has neighbours on both sides.
 */
export function TableSamples() {
  return (
    <Section title="Table, Pagination">
      <TableSample />
      <TableSample asElement="div" />
      <Pagination total={200} pageSize={10} currentPage={8} displayTotal />
      <Pagination total={0} pageSize={10} />
    </Section>
  );
}
