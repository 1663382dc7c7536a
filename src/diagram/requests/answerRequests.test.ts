/*
 * Sends events over the bus and checks the store and the chat messages that result. Each test puts
 * its own model into the store; the hooks start the request listeners with fake timers and an
 * empty history before it, and detach them afterwards.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { EventBus } from '@/core/bus/EventBus';
import { historyManager } from '@/core/history/historyManager';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { buildModel } from '../../../test/buildModel';
import { answerRequests } from './answerRequests';

let stop = () => {};

beforeEach(() => {
  vi.useFakeTimers();
  historyManager.histories.clear();
  stop = answerRequests();
});

afterEach(() => {
  stop();
  // Pending timers run off before the real ones return, so none is carried into the next test.
  vi.runOnlyPendingTimers();
  vi.useRealTimers();
});

const show = (model: ModelRecord) => store.dispatch(commonActions.setModelInfo(model));
const sales = () => buildModel({ 고객: ['#고객번호'], 주문: [] }, [['고객', '주문']]);
const canUndo = () => store.getState().base.common.canUndo;

/**
 * Undoes one step and lets 100 ms of fake time pass before the caller looks.
 */
const takeBack = () => {
  undo();
  vi.advanceTimersByTime(100);
};

test('each setting of a box can be undone; a memo written in pauses is one step', () => {
  show(sales());
  EventBus.emit('ENTITY-UPDATE', { id: '고객', sizeMode: 'fit' });
  // The repeated event changes nothing and leaves no step: the third undo below already reaches
  // the start.
  EventBus.emit('ENTITY-UPDATE', { id: '고객', sizeMode: 'fit' });
  EventBus.emit('MEMO-ADD', { position: { x: 0, y: 500 } });
  // Read anew at each call, as the third node after the two entities; undefined once the adding is
  // undone.
  const memo = () => activeModel().nodes[2];
  const { id } = memo();
  for (const content of ['주문은', '주문은 하루에', '주문은 하루에 한 번'])
    EventBus.emit('MEMO-UPDATE', { id, content });
  takeBack();
  expect(memo().data.content).toBe('');
  takeBack();
  expect([memo(), activeModel().nodes[0].data.sizeMode]).toEqual([undefined, 'fit']);
  takeBack();
  expect([activeModel().nodes[0].data.sizeMode, canUndo()]).toEqual([undefined, false]);
});

test('a summary arrives with its attributes in one step, whatever else bears its name', () => {
  show(sales());
  const attributes = [{ logicalName: '고객번호', isPrimaryKey: true }, { attributeName: '합계' }];
  EventBus.emit('CREATE-SUMMARY-ENTITY', { entity: { entityName: '고객' }, attributes });
  // The primary key shows as #, the other as *, and the name may come from logicalName or
  // attributeName.
  const items = activeModel().attrs[2].items.map(({ text, symbol }) => `${symbol}${text}`);
  expect(items).toEqual(['#고객번호', '*합계']);
  takeBack();
  expect([activeModel().nodes.length, activeModel().attrs.length, canUndo()]).toEqual([2, 2, false]);
});

test('a relationship that cannot be identifying stays as it was, and the chat hears no success', () => {
  // The last line closes a ring, 고객 to 상품 to 주문 and back, so it can't be made identifying.
  const model = buildModel({ 고객: ['#고객번호'], 상품: [], 주문: [] }, [
    ['고객', '상품'],
    ['상품', '주문'],
    ['주문', '고객', 'NR'],
  ]);
  show({ ...model, modelName: '판매' });
  const told: string[] = [];
  EventBus.on('CHAT_MESSAGE', ({ message }) => told.push(message));
  const before = activeModel();
  EventBus.emit('RELATIONSHIP-UPDATE', {
    sourceEntityName: '주문',
    targetEntityName: ' 고객',
    newRelationType: 'IR',
  });
  EventBus.emit('RELATIONSHIP-UPDATE', {
    sourceEntityName: '고객',
    targetEntityName: '없음',
    newRelationType: 'NR',
  });
  // The same array, not just an equal one: neither request wrote edges.
  expect(activeModel().edges).toBe(before.edges);
  expect(told).toEqual([
    '관계 수정 실패: 이 관계는 식별 관계가 될 수 없습니다.',
    '관계 수정 실패: 엔터티를 찾을 수 없습니다.',
  ]);
});
