/*
 * Edits one naming rule in a dialog. The fields work on copies in local state, and only saving, by
 * the button or by Enter in a text field, hands a new entry to the owner; closing drops what was
 * typed.
 */
import { useId, useState } from 'react';
import { Button, Dialog, FormItem, Input, Select } from '@/ui/kit';
import { categories, type NamingRuleEntry } from './records';
import { entryLabelOf } from './ruleEntries';

interface Props {
  entry: NamingRuleEntry;
  title: string;
  /**
   * Saving doesn't call `onClose`, so the owner also has to take the editor down once it has the
   * entry.
   */
  onSave: (entry: NamingRuleEntry) => void;
  onClose: () => void;
}

const OPTIONS = categories.map((value) => ({ value, label: entryLabelOf(value) }));

/** Takes a rule as the user words it. */
export function NamingRuleEditor({ entry, title, onSave, onClose }: Props) {
  const id = useId();
  // The entry is read on the first render only. To edit another one, the editor must be mounted
  // anew, for instance with a different `key`.
  const [category, setCategory] = useState(entry.category);
  const [pattern, setPattern] = useState(entry.pattern);
  const [regex, setRegex] = useState(entry.regex);
  const [examples, setExamples] = useState(entry.examples.join(', '));
  // Fields without an input keep their values through the spread, and the label is derived again
  // so that it can't disagree with the category. In the examples a comma always separates: 'TB_A,
  // , TB_B' becomes ['TB_A', 'TB_B'], and an empty text an empty list.
  const save = () =>
    onSave({
      ...entry,
      category,
      categoryLabel: entryLabelOf(category),
      pattern,
      regex,
      examples: examples
        .split(',')
        .map((example) => example.trim())
        .filter(Boolean),
    });

  return (
    <Dialog isOpen width={500} onClose={onClose} onRequestClose={onClose}>
      <h4 className="mb-4">{title}</h4>
      <FormItem label="구분" className="mb-3">
        <Select
          size="sm"
          aria-label="구분"
          isSearchable={false}
          options={OPTIONS}
          value={OPTIONS.find(({ value }) => value === category)}
          onChange={(option) => option && setCategory(option.value)}
        />
      </FormItem>
      <FormItem label="명명규칙 설명" htmlFor={`${id}pattern`} className="mb-3">
        <Input
          id={`${id}pattern`}
          size="sm"
          autoFocus
          placeholder="예: TB_ 접두어 + UPPER_SNAKE_CASE"
          value={pattern}
          onChange={({ target }) => setPattern(target.value)}
          onEnter={save}
        />
      </FormItem>
      <FormItem label="검증 정규식" htmlFor={`${id}regex`} className="mb-3">
        <Input
          id={`${id}regex`}
          size="sm"
          className="font-mono"
          spellCheck={false}
          placeholder="예: ^TB_[A-Z][A-Z0-9_]*$"
          value={regex}
          onChange={({ target }) => setRegex(target.value)}
          onEnter={save}
        />
      </FormItem>
      <FormItem label="사용 예시 (쉼표로 구분)" htmlFor={`${id}examples`} className="mb-3">
        <Input
          id={`${id}examples`}
          size="sm"
          placeholder="예: TB_CUSTOMER, TB_ORDER"
          value={examples}
          onChange={({ target }) => setExamples(target.value)}
          onEnter={save}
        />
      </FormItem>
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" onClick={save}>
          저장
        </Button>
      </div>
    </Dialog>
  );
}
