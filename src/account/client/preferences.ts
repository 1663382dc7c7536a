import { getAt, isRecord } from '@/core/support/nested';
import { callApi } from './apiRegistry';
import { ANSWER_LIMIT_MS } from './askServer';

/** What the server keeps of a user's preferences, each as JSON text or already a structure. */
export interface StoredPreferences {
  favMnuCn?: unknown;
  favMdlrmdlCn?: unknown;
  userCfgCn?: unknown;
}

/** The user's preferences; an empty record when he has none yet. */
export async function fetchPreferences(userId: string): Promise<StoredPreferences> {
  const rows = getAt(await callApi('selectMdlrmdlUser', { usrid: userId }), 'mdlrmdlUser');
  const [first] = Array.isArray(rows) ? rows : [];
  return isRecord(first) ? first : {};
}

export type PreferenceColumn = 'FAV_MNU_CN' | 'FAV_MDLRMDL_CN' | 'USER_CFG_CN';

export function savePreference(userId: string, column: PreferenceColumn, text: string): Promise<unknown> {
  const rows = { createdRows: [], updatedRows: [{ usrid: userId, [column]: text }], deletedRows: [] };
  return callApi('saveMdlrmdlUserInfo', rows, AbortSignal.timeout(ANSWER_LIMIT_MS));
}
