import { startStandInGateway } from './StandInGateway.mjs';
import { gatewayToTry } from './tryScripts.mjs';

/** Starts the application with a stand-in for its language models. */
const { address } = await startStandInGateway(gatewayToTry());
console.log(`시험용 게이트웨이: ${address}`);
console.log('메시지에 #slow 5, #500, #html, #drop을 쓰면 그런 장애가 일어납니다.');
process.env.KESTROVA_GATEWAY = address;
await import('../../desktop/start.mjs');
