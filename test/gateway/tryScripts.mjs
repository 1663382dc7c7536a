import { ScriptedGateway } from './ScriptedGateway.mjs';
import * as analyses from './scripts/analyses.mjs';
import * as modeling from './scripts/modeling.mjs';
import * as standard from './scripts/standard.mjs';
import * as surveys from './scripts/surveys.mjs';
import * as talking from './scripts/talking.mjs';

/** The stand-in for trying the program by hand: it knows the scripts of "scripts/", and has a word for the rest. */
export function gatewayToTry() {
  const gateway = new ScriptedGateway({
    smallTalk: ({ message, toolResults }) =>
      toolResults.length > 0
        ? `${toolResults.length}개의 도구 결과를 받았습니다.`
        : `"${message}"에 대한 시험용 답변은 아직 없습니다. test/gateway/scripts/에 추가할 수 있습니다.`,
  });
  // The newest rule counts: long questions of analyses also hold the words by which a wish in the chat is known.
  for (const { addTo } of [modeling, talking, surveys, standard, analyses]) addTo(gateway);
  return gateway;
}
