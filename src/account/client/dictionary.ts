import { postToServer } from './askServer';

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
