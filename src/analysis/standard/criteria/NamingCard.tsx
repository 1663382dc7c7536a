/*
 * Draws one card of naming rules, for physical or logical names alike: the notations to choose
 * from and the exclusion rules with their patterns. It holds no state. An edit builds a new `side`
 * and passes it whole to `onChange`; the caller has to store it and hand it back, or the inputs
 * stay as they were.
 */
import type { ReactNode } from 'react';
import type { WordExclusionRule } from '@/analysis/standard/records';
import { Checkbox, Input } from '@/ui/kit';

interface Side<Separator> {
  separators: Separator[];
  wordExclusionRules: WordExclusionRule[];
}

interface Props<Separator> {
  head: ReactNode;
  note: string;
  /**
   * Physical names choose a notation, logical ones a spacing, so the caller words this.
   */
  choicesLabel: string;
  /** What can be chosen, with its name and an example. */
  choices: Record<string, readonly [name: string, example: string]>;
  side: Side<Separator>;
  /**
   * Receives the full side, not just what changed. Fields beyond the two declared ones are carried
   * along by the spread.
   */
  onChange: (side: Side<Separator>) => void;
  /**
   * Placeholders by type of rule, seen while a pattern is empty.
   */
  hints: Record<WordExclusionRule['type'], string>;
  disabled?: boolean;
}

/** How one kind of names is written. */
export function NamingCard<Separator extends string>({
  head,
  note,
  choicesLabel,
  choices,
  side,
  onChange,
  hints,
  disabled,
}: Props<Separator>) {
  // Never change these arrays in place: the step compares `physical` and `logical` by identity to
  // see whether they were edited during a detection.
  const { separators, wordExclusionRules: rules } = side;
  const choose = (choice: Separator, isChosen: boolean) => {
    // A new choice goes to the end, so the order tells what was ticked first. Unticking the only
    // one, `['snake_case']`, gives an empty list: `onChange` isn't called and the box stays
    // ticked.
    const next = isChosen ? [...separators, choice] : separators.filter((other) => other !== choice);
    // The last notation that is chosen can't be taken away.
    if (next.length > 0) onChange({ ...side, separators: next });
  };
  // The rule is found by identity, as two rules may have the same type and pattern. It is replaced
  // by a copy with the changes, and the others stay the same objects.
  const setRule = (rule: WordExclusionRule, changes: Partial<WordExclusionRule>) =>
    onChange({
      ...side,
      wordExclusionRules: rules.map((other) => (other === rule ? { ...rule, ...changes } : other)),
    });
  return (
    <section className="criteria-card">
      <header>{head}</header>
      <small>{note}</small>
      <div>{choicesLabel}</div>
      <div className="criteria-choices">
        {(Object.keys(choices) as Separator[]).map((choice) => (
          <Checkbox
            key={choice}
            disabled={disabled}
            checked={separators.includes(choice)}
            onChange={(isChosen) => choose(choice, isChosen)}
          >
            {choices[choice][0]} <small>({choices[choice][1]})</small>
          </Checkbox>
        ))}
      </div>
      <div>제외규칙:</div>
      {rules.map((rule, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: its pattern is being typed
        <div key={i} className="naming-exclusion">
          <Checkbox
            disabled={disabled}
            checked={rule.enabled}
            onChange={(enabled) => setRule(rule, { enabled })}
          >
            {rule.type}:
          </Checkbox>
          <Input
            size="xs"
            aria-label={rule.description}
            title={rule.description}
            disabled={disabled}
            placeholder={hints[rule.type]}
            value={rule.pattern}
            onChange={({ target }) => setRule(rule, { pattern: target.value })}
          />
          {rule.fromLLM && <small>LLM</small>}
        </div>
      ))}
    </section>
  );
}
