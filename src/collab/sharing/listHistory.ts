import type { AssignmentModel } from '@/account/client/shareGroups';

const changedAt = ({ lastChgDtChar, lastChgDt }: AssignmentModel): string => lastChgDtChar || lastChgDt || '';

/** What was shared into a group, or into one of its assignments, latest first; if asked, each user's model once. */
export function listHistory(
  shares: AssignmentModel[],
  { assignment, isLatestOnly }: { assignment: string; isLatestOnly: boolean },
): AssignmentModel[] {
  const rows = shares
    .filter(({ shrgrpAsmtNm }) => !assignment || shrgrpAsmtNm === assignment)
    .sort((a, b) => (changedAt(a) < changedAt(b) ? 1 : changedAt(a) > changedAt(b) ? -1 : 0));
  if (!isLatestOnly) return rows;
  const seen = new Set<string>();
  return rows.filter(({ userId, usrid, userKnme, mdlrmdlId, modelNm }) => {
    const pair = JSON.stringify([userId || usrid || userKnme, mdlrmdlId || modelNm]);
    return !seen.has(pair) && seen.add(pair);
  });
}
