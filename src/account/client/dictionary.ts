import { commonActions } from '@/core/state/commonSlice';
import type { DictionaryCache, ServerList } from '@/core/state/commonState';
import { store } from '@/core/state/store';
import { logError } from '@/core/support/logging';
import { isRecord } from '@/core/support/nested';
import { textOrNumber } from '@/core/support/textOrNumber';
import { postToServer } from './askInSession';
import { askServer } from './askServer';

/** The standard that everybody in the company shares. */
export const PUBLIC_STANDARD = '공개표준';

type Row<List extends ServerList> = DictionaryCache[List][number];

/** Where a list comes from, and what is read of its rows. Without a name, the first field, a row is none. */
const LISTS: { [List in ServerList]: { field: string; names: readonly (keyof Row<List> & string)[] } } = {
  words: { field: 'wdLst', names: ['wdNm', 'wdAbbrNm', 'meanCn', 'wdEngCn'] },
  terms: { field: 'termLst', names: ['termNm', 'termAbbrNm', 'meanCn', 'termEngNm'] },
  domainGroup: { field: 'dmnGrpLst', names: ['dmnGrpNm', 'repInftpNm'] },
  infotype: { field: 'inftpLst', names: ['inftpNm', 'dmnGrpNm', 'datpNm', 'datpLen', 'dataPrisLen'] },
};

/** The newest request for each list: an answer to an earlier one comes too late. */
const newest = new Map<ServerList, symbol>();

async function askForList(list: ServerList, userId: string) {
  const { field, names } = LISTS[list];
  const query = new URLSearchParams({ 표준명: PUBLIC_STANDARD, 사용자ID: userId });
  const response = await askServer(`/mdlrmdl/std/${field}?${query}`);
  if (!response.ok) throw new Error(`${response.status}`);
  const reply: unknown = await response.json();
  const rows = isRecord(reply) && Array.isArray(reply[field]) ? reply[field] : [];
  const read: unknown = rows
    .filter((row) => isRecord(row) && textOrNumber(row[names[0]]))
    .map((row) => Object.fromEntries(names.map((name) => [name, textOrNumber(row[name])])));
  return read as DictionaryCache[ServerList];
}

/** Brings a list of the public standard into the store. Whatever goes wrong, the rows that are there stay. */
const fetchList = (list: ServerList) => async (): Promise<void> => {
  const request = Symbol(list);
  newest.set(list, request);
  const tell = (load: Omit<Parameters<typeof commonActions.setServerList>[0], 'list'>) => {
    if (newest.get(list) === request) store.dispatch(commonActions.setServerList({ list, ...load }));
  };
  tell({ load: 'loading' });
  try {
    tell({ rows: await askForList(list, store.getState().auth.user.userId) });
  } catch (error) {
    logError(`Failed to fetch ${list}:`, error);
    tell({ load: 'failed' });
  }
};

export const fetchStandardWords = fetchList('words');
export const fetchStandardTerms = fetchList('terms');
export const fetchStandardDomainGroup = fetchList('domainGroup');
export const fetchStandardInfotype = fetchList('infotype');

interface StandardWord {
  name: string;
  physicalName: string;
  meaning: string;
  english: string;
}

/** What the server answers to a registration: it is done when `status` is "success". */
interface RegistrationReply {
  status?: string;
}

/** Adds a word to the dictionary of the standard `standardName`. */
export async function registerStandardWord(
  word: StandardWord,
  userId: string,
  standardName: string,
): Promise<RegistrationReply> {
  const response = await postToServer('/mdlrmdl/std/wdSave', {
    wdNm: word.name,
    wdAbbrNm: word.physicalName,
    meanCn: word.meaning,
    wdEngCn: word.english,
    usrid: userId,
    표준명: standardName,
  });
  if (!response.ok) throw new Error('Failed to register word');
  return response.json();
}

/** Adds an information type, given in the server's own field names. */
export const saveInfotype = async (infotype: Record<string, unknown>): Promise<RegistrationReply> =>
  (await postToServer('/mdlrmdl/std/inftpSave', infotype)).json();
