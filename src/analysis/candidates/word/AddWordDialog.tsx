/*
 * Shows a small form with four text inputs and hands the trimmed word to the parent through
 * `onAdd`. The typed text lives in one `word` object, and `FIELDS` drives both the inputs and the
 * reading in `add`. Storing the word and spotting duplicates are left to the parent.
 */
import { useId, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import { Button, Dialog, FormItem, Input } from '@/ui/kit';
import type { FoundWord } from './mergeWords';

/**
 * The order counts: `add` takes the values apart by position, so a moved entry would end up in the
 * wrong property. `isRequired` just draws the asterisk; the check itself stands in `add`.
 */
const FIELDS: { field: keyof FoundWord; label: string; example: string; isRequired?: boolean }[] = [
  { field: 'korean', label: '한글 단어', example: '예: 고객', isRequired: true },
  { field: 'abbreviation', label: '약어', example: '예: CUST', isRequired: true },
  { field: 'english', label: '영문명', example: '예: customer' },
  { field: 'attributes', label: '사용 속성명', example: '예: 고객번호, 고객명' },
];

const NO_WORD: FoundWord = { korean: '', abbreviation: '', english: '', attributes: '' };

interface Props {
  isOpen: boolean;
  onClose: () => void;
  onAdd: (word: FoundWord) => void;
}

/** Takes a word that the user knows himself. */
export function AddWordDialog({ isOpen, onClose, onAdd }: Props) {
  const id = useId();
  const [word, setWord] = useState(NO_WORD);
  const add = () => {
    const [korean, abbreviation, english, attributes] = FIELDS.map(({ field }) => word[field].trim());
    // Tested after trimming, so blanks alone count as missing. The dialog then stays open with its
    // text.
    if (!korean || !abbreviation) {
      tellUser('한글 단어와 약어는 필수입니다.', 'warning');
      return;
    }
    onAdd({ korean, abbreviation, english, attributes });
    // Cancelling does not pass here, so it leaves the typed text in the state.
    setWord(NO_WORD);
    onClose();
  };
  return (
    <Dialog isOpen={isOpen} width={420} onClose={onClose} onRequestClose={onClose}>
      <h4 className="mb-4">단어 추가</h4>
      {FIELDS.map(({ field, label, example, isRequired }, i) => (
        <FormItem key={field} label={label} asterisk={isRequired} htmlFor={`${id}${field}`} className="mb-3">
          <Input
            id={`${id}${field}`}
            size="sm"
            autoFocus={i === 0}
            placeholder={example}
            value={word[field]}
            onChange={({ target }) => setWord({ ...word, [field]: target.value })}
            onEnter={add}
          />
        </FormItem>
      ))}
      <div className="dialog-buttons">
        <Button onClick={onClose}>취소</Button>
        <Button variant="solid" onClick={add}>
          추가
        </Button>
      </div>
    </Dialog>
  );
}
