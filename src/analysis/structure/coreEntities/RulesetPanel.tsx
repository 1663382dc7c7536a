/*
 * Lets the user edit a ruleset and defines the three groups of rules that the other views go
 * through. `RulesetPanel` keeps no state: a control builds a changed ruleset and hands it to
 * `onChange`, and the new value returns through the props. `GROUPS` also sets the order of the
 * weights in the text from `weightsOf`.
 */
import { setAt } from '@/core/support/nested';
import { Checkbox, NumberBox } from '@/ui/kit';
import type { CoreEntityRuleset, GroupName } from './scoreEntity';
import './coreEntities.css';

/**
 * `name` does several jobs: it is the key in the ruleset and in the scores, the start of the paths
 * edited below, and the end of the `core-` class names in the ranking.
 */
export const GROUPS: { name: GroupName; label: string; title: string; note: string }[] = [
  {
    name: 'structural',
    label: '구조',
    title: '구조 분석',
    note: '식별/비식별 관계선, 부모/자식 엔터티 수 분석',
  },
  { name: 'semantic', label: '의미', title: '의미 분석', note: '핵심 명칭 패턴, 접미어, 이름 길이 분석' },
  { name: 'attribute', label: '속성', title: '속성 분석', note: '컬럼 수, 감사 컬럼, PK 컬럼 분석' },
];

/**
 * Gives the weights as stored, including those of groups that are off: 0.5, 0.3 and 0.2 read "구조
 * 50% / 의미 30% / 속성 20%". They aren't scaled to add up to 100%.
 */
export const weightsOf = (ruleset: CoreEntityRuleset): string =>
  GROUPS.map(({ name, label }) => `${label} ${(ruleset[name].weight * 100).toFixed(0)}%`).join(' / ');

interface Props {
  ruleset: CoreEntityRuleset;
  onChange: (ruleset: CoreEntityRuleset) => void;
}

/** How much each kind of evidence weighs, and how many entities the ranking shows. */
export function RulesetPanel({ ruleset, onChange }: Props) {
  // Makes the change handler for one path, such as 'structural.weight'. The value is `unknown`, so
  // the compiler doesn't check it against the path: a control must deliver the type that is stored
  // there.
  const set = (path: string) => (value: unknown) => onChange(setAt(ruleset, path, value));
  // With `showAllEntities` on, the analysis applies neither `topN` nor `minScore`, which is why
  // both boxes are then disabled.
  const { topN, minScore, showAllEntities } = ruleset.result;
  return (
    <>
      <div className="grid grid-cols-3 gap-3">
        {GROUPS.map(({ name, title, note }) => (
          <section key={name} className="core-group">
            <header className="flex items-center gap-2">
              <Checkbox className="grow" checked={ruleset[name].enabled} onChange={set(`${name}.enabled`)}>
                {title}
              </Checkbox>
              <NumberBox
                size="xs"
                aria-label={`${title} 가중치`}
                className="w-16"
                min={0}
                max={1}
                step={0.1}
                isBounded
                disabled={!ruleset[name].enabled}
                value={ruleset[name].weight}
                onChange={set(`${name}.weight`)}
              />
            </header>
            <p className="text-xs text-quiet">{note}</p>
          </section>
        ))}
      </div>
      <div className="flex flex-wrap items-center gap-x-5 gap-y-2">
        <span className="core-field">
          상위
          <NumberBox
            size="xs"
            aria-label="표시할 엔터티 수"
            className="w-16"
            min={1}
            max={50}
            isWhole
            isBounded
            disabled={showAllEntities}
            value={topN}
            onChange={set('result.topN')}
          />
          개 표시
        </span>
        <span className="core-field">
          최소 점수
          <NumberBox
            size="xs"
            aria-label="최소 점수"
            className="w-16"
            min={0}
            max={10}
            step={0.5}
            isBounded
            disabled={showAllEntities}
            value={minScore}
            onChange={set('result.minScore')}
          />
        </span>
        <Checkbox checked={showAllEntities} onChange={set('result.showAllEntities')}>
          모든 엔터티 표시
        </Checkbox>
      </div>
    </>
  );
}
