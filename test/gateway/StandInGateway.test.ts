/*
 * Tries the scripted gateway over a real loopback connection, with the form and the JSON body that
 * its two addresses expect. `start` sets up a server with one rule for each test and returns `ask`
 * for the question and `answer` for tool results, which needs the `conversationContext` of the
 * reply before. The last test goes without the network and holds the scripts against the requests
 * written in the chat's welcome panel.
 */
import { readFileSync } from 'node:fs';
import { expect, onTestFinished, test } from 'vitest';
import { asks, ScriptedGateway } from './ScriptedGateway.mjs';
import { startStandInGateway } from './StandInGateway.mjs';
import { gatewayToTry } from './tryScripts.mjs';

const PARTS = {
  message: '고객을 추가해 줘',
  history: '[]',
  modelType: 'deepseek',
  timeout: '60000',
  promptSettings: '{}',
  clientTools: '[]',
};

async function start() {
  // Two rounds: "추가" first brings two tool calls, and their results then bring a text that counts
  // what arrived.
  const gateway = new ScriptedGateway().when(
    '추가',
    asks(['add_entity', { entityName: '고객' }], ['add_entity', { entityName: '주문' }]),
    ({ toolResults, files }) => `${files}: ${toolResults.length}개`,
  );
  const { address, stop } = await startStandInGateway(gateway);
  onTestFinished(stop);
  const ask = async (parts: Record<string, string>) => {
    const form = new FormData();
    for (const [name, value] of Object.entries(parts)) form.append(name, value);
    form.append('files', new File(['가'], '업무.txt'));
    const response = await fetch(`${address}/api/chat`, { method: 'POST', body: form });
    return { status: response.status, reply: await response.json() };
  };
  const answer = async (context: unknown, toolCallId: string) => {
    const toolResults = [{ toolCallId, name: 'add_entity', result: '{}', success: true }];
    const body = { toolResults, conversationContext: context, modelType: 'deepseek', clientTools: [] };
    // The key is null, not undefined: JSON would drop an undefined field, and the gateway refuses
    // a body without it.
    const response = await fetch(`${address}/api/chat/tool-result`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ ...body, clientApiKey: null }),
    });
    return { status: response.status, reply: await response.json() };
  };
  return { ask, answer };
}

test('a turn runs over the network; results may be missing, but not be made up', async () => {
  const { ask, answer } = await start();
  const { reply } = await ask(PARTS);
  // Only the second of two calls is answered, hence "1개".
  expect(await answer(reply.conversationContext, reply.toolCalls[1].id)).toMatchObject({
    reply: { type: 'final', reply: '업무.txt: 1개' },
  });
  // The context lists the ids handed out; this one is not among them.
  expect(await answer(reply.conversationContext, 'call_77')).toMatchObject({ status: 400 });
});

// In the last case "#400" is cut from the message, so the rule for "추가" still fits, but its answer
// is replaced by an error with status 400.
test.each([
  { what: 'a missing part', parts: { message: PARTS.message } },
  { what: 'broken JSON', parts: { ...PARTS, history: '[' } },
  { what: 'a wish for trouble', parts: { ...PARTS, message: '추가 #400' } },
])('$what is refused', async ({ parts }) => {
  const { ask } = await start();
  expect(await ask(parts)).toMatchObject({ status: 400, reply: { error: expect.any(String) } });
});

test('the connection breaks when that is wished for', async () => {
  const { ask } = await start();
  // This is the wording of Node's own `fetch`; the gateway's error says "Failed to fetch".
  await expect(ask({ ...PARTS, message: '추가 #drop' })).rejects.toThrow('fetch failed');
});

test('whoever tries the program gets an answer to each request that the empty chat suggests', async () => {
  const welcome = readFileSync('src/assistant/chat/panel/Welcome.tsx', 'utf8');
  const requests = [...welcome.matchAll(/"([^"]+줘)"/g)].map(([, message]) => message);
  // Without a known request in the list, a pattern that finds nothing would let the loop pass
  // unnoticed.
  expect(requests).toContain('주문 엔터티 추가해줘');
  for (const message of requests) {
    const { text } = await gatewayToTry().answer('/api/chat', { ...PARTS, message });
    expect(JSON.parse(text), message).toMatchObject({ type: 'tool_calls' });
  }
});
