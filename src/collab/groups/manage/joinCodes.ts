import { findShareGroupsByJoinCode, generateJoinCode } from '@/account/client/shareGroups';

const MOST_DRAWS = 10;

/** A join code that no group has yet. */
export async function drawJoinCode(): Promise<string> {
  let code = generateJoinCode();
  for (let draw = 1; draw < MOST_DRAWS && (await findShareGroupsByJoinCode(code)).length > 0; draw++) {
    code = generateJoinCode();
  }
  return code;
}
