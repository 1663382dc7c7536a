import { useAppSelector } from '@/core/state/store';
import { dictionariesIn } from './nameKinds';

/** Which dictionaries of the candidate surveys there are to find names in: the standard dictionary is none of them. */
export function DictionaryNote({ modelKey }: { modelKey: string }) {
  const state = useAppSelector(({ base }) => base.daExtension);
  const { words, terms } = dictionariesIn(state, modelKey);
  if (words.length === 0 && terms.length === 0) {
    return (
      <>
        <strong className="step-hint">후보 조사 사전 없음</strong>
        <span>
          단어 후보 조사와 용어 후보 조사에서 만든 사전을 씁니다. 먼저 조사하면 더 정확한 정제가 가능합니다.
        </span>
      </>
    );
  }
  return (
    <>
      {words.length > 0 && <span>단어사전 {words.length.toLocaleString()}개</span>}
      {terms.length > 0 && <span>용어사전 {terms.length.toLocaleString()}개</span>}
    </>
  );
}
