/*
 * Lets the user choose which foreign keys of a script become lines, by kind or, for the
 * non-identifying ones, one by one. The component keeps no state: each change goes out as a whole
 * new `LineChoice`, which `excludedBy` later turns into positions.
 */
import type { AnalyzedForeignKey } from '@/exchange/ddl/analyzeDDL';
import { Checkbox, ScrollingRows } from '@/ui/kit';

/** Which foreign keys become lines. */
export interface LineChoice {
  /**
   * Rules all identifying keys together; `unwanted` isn't asked for them.
   */
  isIdentifying: boolean;
  /**
   * False leaves out all non-identifying keys but keeps `unwanted`, so the single choices are back
   * when it is switched on. If true, with keys at 1, 3 and 5 and `unwanted` holding 3, only 3 is
   * left out.
   */
  isNonIdentifying: boolean;
  /** Positions of single foreign keys that shall not become lines. */
  unwanted: ReadonlySet<number>;
}

export const ALL_LINES: LineChoice = { isIdentifying: true, isNonIdentifying: true, unwanted: new Set() };

/** The positions of the foreign keys that `choice` leaves out. */
export const excludedBy = (choice: LineChoice, foreignKeys: AnalyzedForeignKey[]): number[] =>
  foreignKeys
    .filter(({ index, isIdenRel }) =>
      isIdenRel ? !choice.isIdentifying : !choice.isNonIdentifying || choice.unwanted.has(index),
    )
    .map(({ index }) => index);

interface Props {
  foreignKeys: AnalyzedForeignKey[];
  choice: LineChoice;
  onChange: (choice: LineChoice) => void;
}

export function DDLLineChoices({ foreignKeys, choice, onChange }: Props) {
  const others = foreignKeys.filter((foreignKey) => !foreignKey.isIdenRel);
  const identifyingCount = foreignKeys.length - others.length;
  const toggle = (index: number, isWanted: boolean) => {
    // Copied, because the set may be the shared one of `ALL_LINES`.
    const unwanted = new Set(choice.unwanted);
    if (isWanted) unwanted.delete(index);
    else unwanted.add(index);
    onChange({ ...choice, unwanted });
  };
  return (
    <div className="flex flex-col gap-1.5">
      {identifyingCount > 0 && (
        <Checkbox
          checked={choice.isIdentifying}
          onChange={(isIdentifying) => onChange({ ...choice, isIdentifying })}
        >
          식별관계 ({identifyingCount}개)
        </Checkbox>
      )}
      {others.length > 0 && (
        <>
          <Checkbox
            checked={choice.isNonIdentifying}
            onChange={(isNonIdentifying) => onChange({ ...choice, isNonIdentifying })}
          >
            비식별관계 ({others.length}개)
          </Checkbox>
          <ScrollingRows count={others.length} className="ms-6">
            {(position) => {
              // `position` counts within `others`, `index` within the analysis. The choice must
              // hold `index`, as identifying keys in between shift the two apart.
              const { index, table, refTable, columns } = others[position];
              return (
                <Checkbox
                  className="truncate text-xs"
                  disabled={!choice.isNonIdentifying}
                  checked={!choice.unwanted.has(index)}
                  onChange={(isWanted) => toggle(index, isWanted)}
                >
                  {table} → {refTable} ({columns.join(', ')})
                </Checkbox>
              );
            }}
          </ScrollingRows>
        </>
      )}
    </div>
  );
}
