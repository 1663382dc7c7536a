import { useAppSelector } from '@/core/state/store';
import { dictionariesIn } from './nameKinds';

/** Which dictionaries there are to find names in. */
export function DictionaryNote({ modelKey }: { modelKey: string }) {
  const state = useAppSelector(({ base }) => base.daExtension);
  const { words, terms } = dictionariesIn(state, modelKey);
  if (words.length === 0 && terms.length === 0) {
    return (
      <>
        <strong className="step-hint">사전 없음</strong>
        <span>단어/용어 사전이 없습니다. 표준조사를 먼저 수행하면 더 정확한 정제가 가능합니다.</span>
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
