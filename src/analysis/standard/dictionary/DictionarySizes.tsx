/*
 * Shows how many terms, words and domains the standard dictionary of one model holds, read through
 * a store selector so the figures follow its changes; without a dictionary nothing is rendered.
 */
import { useAppSelector } from '@/core/state/store';

/** What the standard holds by now. */
export function DictionarySizes({ modelKey, label }: { modelKey: string; label: string }) {
  const dictionary = useAppSelector(({ base }) => base.standardDictionary[modelKey]);
  if (!dictionary) return null;
  const { termDictionary: terms, wordDictionary: words, domainDictionary: domains } = dictionary;
  return (
    <span className="text-xs text-quiet">
      {label} 용어 {terms.length.toLocaleString()} | 단어 {words.length.toLocaleString()} | 도메인{' '}
      {domains.length.toLocaleString()}
    </span>
  );
}
