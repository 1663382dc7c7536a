import type { ComponentType } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { undo } from '@/core/history/recording';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import type { ModelRecord } from '@/model/records/model';
import { rowsOf } from '../../../test/buildModel';
import { buildNamed } from '../../../test/buildNamed';
import { renderInStore } from '../../../test/renderInStore';
import type { AnalysisWindowProps } from './frame/AnalysisWindow';
import RelationshipInferenceDialog from './relationships/RelationshipInferenceDialog';

let messages: string[] = [];
const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

beforeEach(() => {
  messages = [];
  store.dispatch(commonActions.resetState());
  EventBus.on('SHOW-MSG', (text) => messages.push(text));
});
afterEach(() => EventBus.off('SHOW-MSG'));

async function open(Window: ComponentType<AnalysisWindowProps>, model: ModelRecord): Promise<void> {
  store.dispatch(commonActions.setModelInfo(model));
  await renderInStore(<Window isOpen onClose={() => {}} />);
}

test('chosen suggestions become lines without keys, and one undo takes them back', async () => {
  const orders = ['#주문번호:ORD_NO', '고객ID:CUSTOMER_ID'];
  const model = buildNamed({
    '고객:CUSTOMER': ['#고객번호:CUST_NO'],
    '주문:ORDERS': orders,
    '[초안]:DRAFT': ['고객ID:CUSTOMER_ID'],
  });
  Object.assign(model.nodes[2].data, { logicalOnly: true });
  await open(RelationshipInferenceDialog, model);
  await press('추정 실행');
  await press('모두 선택');
  await press('관계선 생성 (2)');
  await expect
    .poll(() => messages)
    .toEqual(['1개의 미확정 관계선이 추가되었습니다. (점선으로 표시) 1개는 그릴 수 없어 목록에 남았습니다.']);
  expect(activeModel().edges).toMatchObject([
    { source: '고객:CUSTOMER', target: '주문:ORDERS', data: { isConfirmed: false, isIdenRel: false } },
  ]);
  expect(rowsOf(activeModel(), '주문:ORDERS')).toEqual(['#주문번호', '고객ID']);
  await expect.element(page.getByText('(현재 관계선 1개)')).toBeVisible();
  await press('고객 펼치기');
  await expect.element(page.getByRole('row', { name: /\[초안\]/ })).toBeVisible();
  undo();
  expect(activeModel().edges).toEqual([]);
});
