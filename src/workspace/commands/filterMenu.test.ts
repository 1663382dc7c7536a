/*
 * Checks `filterMenu` against the real toolbar menus by writing each filtered menu as one line of
 * codes and comparing it with an expected line. The visibility rule is passed in, so a test can
 * use `isMenuVisible` or a rule of its own.
 */
import { expect, test } from 'vitest';
import { type Deployment, type Edition, isMenuVisible } from '@/core/support/edition';
import { filterMenu } from './filterMenu';
import { commandsOf, MENU_TITLES, type MenuGroup, type ToolbarMenuEntry, toolbarMenus } from './toolbarMenus';

/**
 * A divider becomes | and a submenu its code with the children in brackets, as in REL(IR NR UR).
 */
const written = (entries: ToolbarMenuEntry[]): string =>
  entries
    .map((entry) => {
      if (entry.type === 'divider') return '|';
      const children = entry.children?.map((child) => child.shortLabel).join(' ');
      return children ? `${entry.shortLabel}(${children})` : entry.shortLabel;
    })
    .join(' ');

const ANALYSES = 'MA(CEA RI EC CK ES)';
const SURVEYS = 'SI(SN SW ST SD) STA STDICT MR(ENR ANR RRA) MBO(ABO)';

// Roles are empty in all these cases, which is why DT is missing from the diagram rows even for
// the modeler.
test.each<[Edition, Deployment, MenuGroup, string]>([
  ['modeler', 'standalone', 'model', 'N | O S IE EE ID ED | CA MC'],
  ['modeler', 'cloud', 'model', 'N CO CS CP | O S IE EE ID ED | CA MC'],
  ['developer', 'standalone', 'model', 'N | O S IE EE ID ED | CA MC'],
  ['viewer', 'cloud', 'model', 'O S IE EE ED'],
  ['modeler', 'standalone', 'diagram', 'E REL(IR NR UR) LD PD MD PC IM PF AA'],
  ['viewer', 'standalone', 'diagram', 'E REL(IR NR UR) LD PD MD PC IM PF AA'],
  ['modeler', 'cloud', 'extension', `AC ${ANALYSES} QA(QI QM) ${SURVEYS}`],
  ['viewer', 'cloud', 'extension', `AC ${ANALYSES} QA(QI) ${SURVEYS}`],
  ['developer', 'cloud', 'extension', 'AC STA STDICT MBO(ABO)'],
  ['modeler', 'cloud', 'community', 'OP KVX | SG SJ GM GS'],
  ['viewer', 'cloud', 'community', 'KVX | SJ GS'],
])('the %s in the %s deployment finds in the menu %s: %s', (edition, deployment, group, expected) => {
  const isVisible = (code: string) => isMenuVisible(code, { edition, deployment });
  expect(written(filterMenu(toolbarMenus[group], [], isVisible))).toBe(expected);
});

test('only an administrator sees the diagram test', () => {
  // Everything is visible here, so only the roles can hide DT.
  const codes = (roles: string[]) => written(filterMenu(toolbarMenus.diagram, roles, () => true));
  expect(codes(['USER'])).not.toContain('DT');
  expect(codes(['USER', 'ADMIN'])).toContain('DT');
});

test('dividers never stand first, last or side by side', () => {
  // With these hidden only CA and both dividers are left, and neither divider has a command before
  // it.
  const hidden = ['N', 'CO', 'CS', 'CP', 'O', 'S', 'IE', 'EE', 'ID', 'ED', 'MC'];
  expect(written(filterMenu(toolbarMenus.model, [], (code) => !hidden.includes(code)))).toBe('CA');
  expect(written(filterMenu(toolbarMenus.model, [], (code) => ['N', 'CA'].includes(code)))).toBe('N | CA');
});

test('every command has a code of its own', () => {
  const codes = MENU_TITLES.flatMap(([group]) => commandsOf(group)).map((entry) => entry.shortLabel);
  // A new command raises both numbers; a repeated code would leave the set smaller than the list.
  expect(codes).toHaveLength(54);
  expect(new Set(codes).size).toBe(54);
});
