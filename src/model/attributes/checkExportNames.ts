import { RESERVED_WORDS } from '@/model/sql/reservedWords';
import { cutToBytes, isPlainName } from '@/model/sql/writeSql';
import { type EntityExportTable, MOST_NAME_BYTES } from './entityExport';

/** The databases that the script is for. */
const KINDS = ['postgresql', 'oracle'] as const;

function faultOf(name: string): string {
  if (!name) return '이름이 없습니다.';
  if (!isPlainName(name) || name.startsWith('_'))
    return '글자로 시작하고 글자, 숫자, 밑줄(_)로만 되어야 합니다.';
  if (KINDS.some((kind) => RESERVED_WORDS[kind].has(name.toUpperCase()))) return '예약어입니다.';
  return cutToBytes(name, MOST_NAME_BYTES) === name ? '' : `${MOST_NAME_BYTES}바이트보다 깁니다.`;
}

/** Why a database would refuse the names in the script of a table; columns by their ids, only those at fault. */
export function checkExportNames({ resolvedPhysicalName, columns }: EntityExportTable) {
  const faults = columns.map(({ id, resolvedPhysicalName: name }) => [id, faultOf(name)] as const);
  return { table: faultOf(resolvedPhysicalName), columns: new Map(faults.filter(([, fault]) => fault)) };
}
