/*
 * Checks what `filterMenu` and `isOffered` leave of the menus for an edition, a deployment and a
 * set of roles. Each result is written as one line of codes, so that order, nesting and dividers
 * are compared together.
 */
import { expect, test } from 'vitest';
import type { Edition } from '@/core/support/edition';
import type { Command, MenuEntry } from './command';
import { communityMenu } from './communityMenu';
import { diagramMenu } from './diagramMenu';
import { extensionMenu } from './extensionMenu';
import { commandsOf, filterMenu, isOffered, MENUS } from './menus';
import { modelMenu } from './modelMenu';

/**
 * A submenu puts its codes in brackets, as in MBO(ABO); a row without commands is just its code.
 */
const written = (entries: readonly MenuEntry[]): string =>
  entries
    .map((entry) => {
      if (entry === 'divider') return '|';
      const inside = entry.commands?.map((command) => command.code).join(' ');
      return inside ? `${entry.code}(${inside})` : entry.code;
    })
    .join(' ');

const ANALYSES = 'MA(CEA RI EC CK ES)';
const SURVEYS = 'SI(SN SW ST SD) STA STDICT MR(ENR ANR RRA) MBO(ABO)';
/**
 * Ends before DT, which the modeler gets as an administrator and the viewer doesn't get even then.
 */
const DRAWING = 'E REL(IR NR UR) LD PD MD PC IM PF';

test.each<[Edition, 'cloud' | 'standalone', readonly MenuEntry[], string]>([
  ['modeler', 'standalone', modelMenu, 'N | O S IE EE ID ED | CA MC'],
  ['modeler', 'cloud', modelMenu, 'N CO CS CP | O S IE EE ID ED | CA MC'],
  ['developer', 'standalone', modelMenu, 'N | O S IE EE ID ED | CA MC'],
  ['viewer', 'cloud', modelMenu, 'O S IE EE ED'],
  ['modeler', 'standalone', diagramMenu, `${DRAWING} DT AA`],
  ['viewer', 'standalone', diagramMenu, `${DRAWING} AA`],
  ['modeler', 'cloud', extensionMenu, `AC ${ANALYSES} QA(QI QM) ${SURVEYS}`],
  ['viewer', 'cloud', extensionMenu, `AC ${ANALYSES} QA(QI) ${SURVEYS}`],
  ['developer', 'cloud', extensionMenu, 'AC STA STDICT MBO(ABO)'],
  ['modeler', 'cloud', communityMenu, 'OP KVX | SG SJ GM GS'],
  ['viewer', 'cloud', communityMenu, 'KVX | SJ GS'],
])(
  'an administrator with the %s in the %s deployment finds in a menu: %3$s',
  (edition, deployment, menu, expected) => {
    const build = { edition, isStandalone: deployment === 'standalone' };
    expect(written(filterMenu(menu, (command) => isOffered(command, ['ADMIN'], build)))).toBe(expected);
  },
);

test('only an administrator sees the diagram test', () => {
  // No build is passed, so `isOffered` uses the configured one; having no role but USER is enough
  // to hide DT.
  expect(written(filterMenu(diagramMenu, (command) => isOffered(command, ['USER'])))).not.toContain('DT');
});

test('dividers never stand first, last or side by side', () => {
  const only =
    (...codes: string[]) =>
    ({ code }: Command) =>
      codes.includes(code);
  // The first divider has nothing before it and the second follows the first, so both go. With N
  // in front the first one stays.
  expect(written(filterMenu(modelMenu, only('CA')))).toBe('CA');
  expect(written(filterMenu(modelMenu, only('N', 'CA')))).toBe('N | CA');
});

test('every command has a code of its own', () => {
  const codes = MENUS.flatMap(commandsOf).map((command) => command.code);
  // Counts submenu rows as well as what is in them, so a new command changes both numbers.
  expect(codes).toHaveLength(54);
  expect(new Set(codes).size).toBe(54);
});
