/*
 * Pins down how the bus delivers when handlers change, repeat or throw during an event. The
 * handlers live in one map for the whole module, so they are cleared after each test.
 */
import { afterEach, expect, test } from 'vitest';
import { EventBus } from './EventBus';

afterEach(() => EventBus.clear());

// `on` and `off` store a new array and leave the one `emit` is looping over untouched. The first
// event therefore still runs both original handlers; the second finds `always` followed by `late`.
test('handlers that come or go while an event is delivered count from the next one on', () => {
  const heard: string[] = [];
  const late = () => heard.push('late');
  const once = () => {
    heard.push('once');
    EventBus.off('UNDO-EVENT', once);
    EventBus.on('UNDO-EVENT', late);
  };
  EventBus.on('UNDO-EVENT', once);
  EventBus.on('UNDO-EVENT', () => heard.push('always'));

  EventBus.emit('UNDO-EVENT');
  expect(heard).toEqual(['once', 'always']);
  EventBus.emit('UNDO-EVENT');
  expect(heard).toEqual(['once', 'always', 'always', 'late']);
});

test('a handler registered twice runs twice, and one `off` removes both', () => {
  const heard: string[] = [];
  const hear = (text: string) => heard.push(text);
  EventBus.on('SHOW-MSG', hear);
  EventBus.on('SHOW-MSG', hear);
  EventBus.emit('SHOW-MSG', '저장했습니다.');
  expect(heard).toEqual(['저장했습니다.', '저장했습니다.']);

  EventBus.off('SHOW-MSG', hear);
  EventBus.emit('SHOW-MSG', '끝');
  expect(heard).toHaveLength(2);
  // An emptied name is deleted from the map, not kept with an empty list.
  expect(EventBus.getInstance().has('SHOW-MSG')).toBe(false);
});

// `emit` catches nothing, so the throw leaves its loop and `second` is never reached.
test('an error of a handler ends the delivery and reaches the sender', () => {
  const heard: string[] = [];
  EventBus.on('REDO-EVENT', () => {
    throw new Error('고장');
  });
  EventBus.on('REDO-EVENT', () => heard.push('second'));
  expect(() => EventBus.emit('REDO-EVENT')).toThrow('고장');
  expect(heard).toEqual([]);
});
