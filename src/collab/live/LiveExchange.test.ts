import { expect, test, vi } from 'vitest';
import { fetchLiveModel, sendLiveModel } from '@/account/client/liveAgent';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { deleteNodes } from '@/editing/entities';
import { buildModel } from '../../../test/buildModel';
import { LiveExchange } from './LiveExchange';

vi.mock('@/account/client/liveAgent');

test('what was sent and then undone comes back for everybody, though the answer to sending it was lost', async () => {
  const { signal } = new AbortController();
  let held: string | undefined;
  vi.mocked(fetchLiveModel).mockImplementation(async () => held);
  const send = vi.mocked(sendLiveModel).mockImplementation(async (text) => {
    held = text;
  });
  const isHeld = (id: string) => JSON.parse(held ?? '').nodes.some((node: { id: string }) => node.id === id);

  store.dispatch(
    commonActions.setModelInfo(buildModel({ 고객: ['#고객번호'], 주문: [] }, [], { mdlrmdlId: 'live' })),
  );
  const exchange = new LiveExchange(activeModel(), true);
  send.mockImplementationOnce(async (text) => {
    held = text;
    throw new TypeError('Failed to fetch');
  });
  deleteNodes(['고객']);
  await expect(exchange.exchange(signal)).rejects.toThrow('Failed to fetch');
  expect(isHeld('고객')).toBe(false);

  undo();
  await exchange.exchange(signal);
  expect([activeModel().nodes.length, isHeld('고객')]).toEqual([2, true]);
  // With nothing new there is nothing to send.
  await exchange.exchange(signal);
  expect(send).toHaveBeenCalledTimes(2);
});
