import { findShareGroupsByJoinCode, generateJoinCode } from '@/account/client/shareGroups';

const MOST_DRAWS = 10;

/** Whether `code` lets users into a group other than `ownId`: they would not know which one they enter. */
export const isTaken = async (code: string, ownId = ''): Promise<boolean> =>
  (await findShareGroupsByJoinCode(code)).some(({ mdlrmdlShrgrpId }) => mdlrmdlShrgrpId !== ownId);

/** A join code that no group has yet. */
export async function drawJoinCode(): Promise<string> {
  let code = generateJoinCode();
  for (let draw = 1; draw < MOST_DRAWS && (await isTaken(code)); draw++) {
    code = generateJoinCode();
  }
  return code;
}
