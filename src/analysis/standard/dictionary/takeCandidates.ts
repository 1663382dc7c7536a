import type { CandidateOf } from '@/analysis/standard/records';
import { type DictionaryList, keyOf, type StandardDictionary } from '@/model/dictionary/standardDictionary';

/**
 * The rows of a list after a full run has found other candidates. What the user has corrected or read from a file
 * stays, and so does what is registered: that is no candidate any more. Everything else takes its new values.
 */
export function takeCandidates<List extends DictionaryList>(
  list: List,
  rows: CandidateOf<List>[],
  candidates: CandidateOf<List>[],
  dictionary: StandardDictionary,
): CandidateOf<List>[] {
  const found = new Map(candidates.map((candidate) => [candidate.id, candidate]));
  const registered = new Set(
    dictionary[list].filter(({ registeredAt }) => registeredAt).map((item) => keyOf(list, item)),
  );
  const kept = rows.flatMap((row) => {
    const fresh = found.get(row.id);
    found.delete(row.id);
    if (row.manuallyEdited) return { ...row, usageCount: fresh?.usageCount ?? row.usageCount };
    return fresh ?? (row.imported || registered.has(keyOf(list, row)) ? row : []);
  });
  return [...kept, ...found.values()];
}
