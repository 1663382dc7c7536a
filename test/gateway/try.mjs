import { readdir } from 'node:fs/promises';
import { ScriptedGateway } from './ScriptedGateway.mjs';
import { startStandInGateway } from './StandInGateway.mjs';

/** Starts the application with a stand-in for its language models, which knows every script of "scripts/". */
const gateway = new ScriptedGateway({
  smallTalk: ({ message, toolResults }) =>
    toolResults.length > 0
      ? `${toolResults.length}개의 도구 결과를 받았습니다.`
      : `"${message}"에 대한 시험용 답변은 아직 없습니다. test/gateway/scripts/에 추가할 수 있습니다.`,
});
const scripts = new URL('scripts/', import.meta.url);
for (const name of await readdir(scripts)) {
  const { addTo } = await import(new URL(name, scripts).href);
  addTo(gateway);
}
const { address } = await startStandInGateway(gateway);
console.log(`시험용 게이트웨이: ${address}`);
console.log('메시지에 #slow 5, #500, #html, #drop을 쓰면 그런 장애가 일어납니다.');
process.env.KESTROVA_GATEWAY = address;
await import('../../desktop/start.mjs');
