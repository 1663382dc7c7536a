/*
 * Serves the built page on loopback with an in-memory backend and a scripted gateway, then turns
 * lines typed in the terminal into failures of that same backend.
 */
import { createInterface } from 'node:readline';
import { gatewayToTry } from '../gateway/tryScripts.mjs';
import { FIRST_USERS } from './accounts.mjs';
import { buildPage, CLOUD_FOLDER } from './buildPage.mjs';
import { StandInBackend } from './StandInBackend.mjs';
import { startBackend } from './startBackend.mjs';

/** Builds the server edition and serves it with a stand-in for every service it needs. */
const backend = new StandInBackend({ tell: console.log });

await buildPage(CLOUD_FOLDER);
const port = Number(process.env.PORT ?? 5180);
/**
 * The backend is passed in because startBackend would otherwise create its own, and typed commands
 * would then change one that serves no page.
 */
const { address } = await startBackend(CLOUD_FOLDER, { backend, gateway: gatewayToTry(), port });

console.log(`
서버판: ${address}
사용자: ${FIRST_USERS.map(([id]) => id).join(', ')} (비밀번호는 ID와 같습니다. 데이터는 메모리에만 있습니다.)

장애를 일으키려면 여기에 입력하세요:
  end user1                세션 만료
  fail /mdlrmdl/save 500   다음 응답 실패
  slow /mdlrmdl/save 3     다음 응답을 3초 늦게
  cut /mdlrmdl/save        다음 연결 끊김
  lose /mdlrmdl/save       다음 요청은 처리되지만 응답이 사라짐`);

// `slow /mdlrmdl/save 3` gives word, target and amount, and asks for a delay of 3000 ms; an empty
// line does nothing.
for await (const line of createInterface({ input: process.stdin })) {
  const [word, target, amount] = line.trim().split(/\s+/);
  if (word === 'end') {
    // Sessions end by usrid, so a login ID is looked up first; an unknown one is passed on as
    // typed.
    backend.endSessions(backend.accounts.find(({ loginId }) => loginId === target)?.usrid ?? target);
  } else if (word === 'fail') backend.disturb(target, { status: Number(amount) });
  else if (word === 'slow') backend.disturb(target, { delayMs: Number(amount) * 1000 });
  else if (word === 'cut') backend.disturb(target, { isCut: true });
  else if (word === 'lose') backend.disturb(target, { isLost: true });
  else if (word) console.log('end, fail, slow, cut, lose 중 하나를 입력하세요.');
}
