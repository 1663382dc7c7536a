import type { AttrSymbol } from '@/model/records/attributes';
import { isLogicalOnlyName } from '@/model/records/names';
import type { EntityNodeData } from '@/model/records/nodes';

/** Header colours: the diagram mode at a glance, and grey for an entity without a physical table. */
const HEADERS = {
  light: { L: '#ffcc80', P: '#a5d6a7', logicalOnly: '#e5e7eb' },
  dark: { L: '#d97706', P: '#059669', logicalOnly: '#4b5563' },
};

export const looksLogicalOnly = ({ logicalOnly, entityName }: EntityNodeData): boolean =>
  logicalOnly ?? isLogicalOnlyName(entityName);

export function headerColor(data: EntityNodeData, diagramMode: string, isDark: boolean): string {
  const colors = HEADERS[isDark ? 'dark' : 'light'];
  if (looksLogicalOnly(data)) return colors.logicalOnly;
  return diagramMode === 'L' ? colors.L : colors.P;
}

export const SYMBOL_COLORS: Record<Exclude<AttrSymbol, ''>, string> = {
  '#': '#dc2626',
  '*': '#2563eb',
  o: '#008236',
};

const LIFECYCLE_COLORS = new Map([
  ['운영', '#10B981'],
  ['미사용', '#6B7280'],
  ['삭제', '#EF4444'],
]);

/** The colour that stands for a lifecycle; null while the entity is being designed. */
export const getLifecycleColor = (lifecycle: string | undefined): string | null =>
  LIFECYCLE_COLORS.get(lifecycle ?? '') ?? null;
