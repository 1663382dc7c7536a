/*
 * Checks the stored list of recent requests against the browser's localStorage, and the walk
 * through such a list.
 */
import { expect, test } from 'vitest';
import { type Browsing, browse, readRequests, withRequest, writeRequests } from './requestHistory';

test('the last twenty requests are offered again, each once', () => {
  // Request 1 falls off the end here, as the list is cut to twenty; repeating 5 then moves it to
  // the front.
  for (let i = 1; i <= 21; i++) writeRequests(withRequest(readRequests(), `요청 ${i}`));
  writeRequests(withRequest(readRequests(), '  요청 5 '));
  expect(readRequests()).toHaveLength(20);
  expect(readRequests().slice(0, 2)).toEqual(['요청 5', '요청 21']);
  expect(readRequests()).not.toContain('요청 1');
  localStorage.setItem('chat_request_history', '{"no": "list"}');
  expect(readRequests()).toEqual([]);
});

test('the arrow keys lead back to the oldest request, and forth to the text not yet sent', () => {
  let [text, place]: [string, Browsing | undefined] = ['쓰던 글', undefined];
  // The third step finds nothing older and stays; the last one drops below index 0 and yields the
  // unsent text.
  const seen = ([1, 1, 1, -1, -1] as const).map((step) => {
    ({ text, place } = { place: undefined, ...browse(['새것', '옛것'], text, step, place) });
    return text;
  });
  expect(seen).toEqual(['새것', '옛것', '옛것', '새것', '쓰던 글']);
});
