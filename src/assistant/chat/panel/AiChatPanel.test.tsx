import { beforeEach, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { EventBus } from '@/core/bus/EventBus';
import { commonActions } from '@/core/state/commonSlice';
import { activeModel, store } from '@/core/state/store';
import { forgetUser } from '@/core/storage/forgetUser';
import { buildModel } from '../../../../test/buildModel';
import { scriptedGateway } from '../../../../test/gateway/answerFetch';
import { asks } from '../../../../test/gateway/ScriptedGateway.mjs';
import { giveFile } from '../../../../test/giveFile';
import { findBox, showDiagram } from '../../../../test/showDiagram';
import { splitEntityLinks } from './EntityText';

const box = page.getByRole('textbox', { name: '메시지' });
const said = () => [...document.querySelectorAll('.chat-bubble p')].map((text) => text.textContent);
const edges = (selector: string) =>
  document.querySelector(selector)?.getBoundingClientRect() ?? new DOMRect();

async function ask(text: string): Promise<void> {
  await box.fill(text);
  await userEvent.keyboard('{Enter}');
}

beforeEach(async () => {
  await forgetUser();
  await showDiagram(buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호'] }));
  EventBus.emit('TOGGLE-CHAT');
  await expect.element(box).toHaveFocus();
});

test('the diagram makes room for the assistant, and takes it back with the side panel', async () => {
  const isPanelFolded = () => store.getState().theme.layout.sideNavCollapse;
  expect(isPanelFolded()).toBe(true);
  const isBeside = () => edges('.diagram-canvas').right <= edges('.chat-place').left + 1;
  await expect.poll(isBeside).toBe(true);
  const { right } = edges('.chat-place');
  await page.getByRole('region', { name: 'AI 채팅' }).getByRole('button', { name: '닫기' }).click();
  await expect.poll(() => edges('.diagram-canvas').right).toBe(right);
  await expect.element(box).not.toBeInTheDocument();
  expect(isPanelFolded()).toBe(false);
});

test('Enter sends Korean whole, while its last syllable is still open', async () => {
  const gateway = scriptedGateway().when('안녕', '안녕하세요?');
  const session = cdp() as unknown as { send: (method: string, values: object) => Promise<void> };
  await session.send('Input.insertText', { text: '안녕하세' });
  await session.send('Input.imeSetComposition', { text: '요', selectionStart: 1, selectionEnd: 1 });
  const enter = { code: 'Enter', key: 'Process', windowsVirtualKeyCode: 229 };
  await session.send('Input.dispatchKeyEvent', { type: 'rawKeyDown', ...enter });
  await session.send('Input.insertText', { text: '요' });
  await expect.poll(said).toEqual(['안녕하세요?', '안녕하세요']);
  await expect.element(box).toHaveValue('');
  expect(gateway.requests).toHaveLength(1);
});

test('words answer a question; after a button has vanished, keys still go to the text box', async () => {
  scriptedGateway().when(
    '둘',
    asks(['add_entity', { entityName: '상품' }], ['add_entity', { entityName: '배송' }]),
  );
  await ask('둘');
  await expect.element(page.getByText('2개 작업 실행 대기')).toBeVisible();
  await ask('개별 처리');
  await expect.element(page.getByText('작업 1/2')).toBeVisible();
  await page.getByRole('button', { name: '건너뛰기' }).click();
  await expect.element(page.getByText('작업 2/2')).toBeVisible();
  await expect.element(box).toHaveFocus();
  await ask('실행');
  await expect.poll(() => activeModel().nodes).toHaveLength(3);
  expect(said().at(-1)).toBe('둘');
  await page.getByRole('button', { name: '채팅내용 초기화' }).click();
  await expect.element(box).toHaveFocus();
});

test('an entity that finds no room in view is shown where it stands', async () => {
  const names = Array.from({ length: 40 }, (_, i) => [`엔터티${i}`, ['#번호']]);
  store.dispatch(commonActions.setModelInfo(buildModel(Object.fromEntries(names), [], { key: 'full' })));
  await expect.poll(() => findBox('엔터티0')).not.toBeNull();
  scriptedGateway().when('창고', asks(['add_entity', { entityName: '창고' }]));
  await ask('창고');
  const isSeen = () => {
    const added = edges('.react-flow__node.selected');
    const { left, right, top, bottom } = edges('.diagram-canvas');
    return added.left > left && added.right < right && added.top > top && added.bottom < bottom;
  };
  await expect.poll(isSeen).toBe(true);
  await expect
    .poll(() => document.querySelector('.react-flow__node.selected')?.textContent)
    .toContain('창고');
  await expect.element(box).toHaveFocus();
});

test('an entity in a message is shown in its own model, not in a copy that has come on show', async () => {
  const model = buildModel({ 고객: ['#고객번호'], 주문: ['#주문번호', '고객번호'] }, [], { key: 'own' });
  store.dispatch(commonActions.setModelInfo(model));
  await ask('관계 후보를 찾아줘');
  await page.getByRole('button', { name: '하나씩 검토' }).click();
  store.dispatch(commonActions.setModelInfo({ ...model, key: 'copy' }));
  await page.getByTitle('클릭하면 "고객" 위치로 이동합니다').first().click();
  expect(activeModel().key).toBe('own');
  await expect
    .poll(() => document.querySelector('.react-flow__node.selected')?.textContent)
    .toContain('고객');
});

test('copied cells are pasted as text, a copied picture is attached', async () => {
  const paste = (text: string) => {
    const clipboardData = new DataTransfer();
    clipboardData.items.add(new File(['x'], 'image.png', { type: 'image/png' }));
    if (text) clipboardData.setData('text/plain', text);
    const event = new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true });
    return box.element().dispatchEvent(event);
  };
  expect(paste('가\t나\n다\t라')).toBe(true);
  await expect.element(page.getByRole('list', { name: '첨부 파일' })).not.toBeInTheDocument();
  expect(paste('')).toBe(false);
  await expect.element(page.getByText(/^pasted-.*\.png$/)).toBeVisible();
  await page.getByRole('button', { name: /^pasted-.* 삭제$/ }).click();
  await expect.element(box).toHaveFocus();
});

test('after a file was attached, keys still go to the text box', async () => {
  giveFile('가', '업무.txt');
  await page.getByRole('button', { name: '파일 첨부' }).click();
  await page.getByRole('menuitem', { name: '파일 선택' }).click();
  await expect.element(page.getByText('업무.txt')).toBeVisible();
  await expect.element(box).toHaveFocus();
});

test('after a recent request was removed, keys still go to the text box', async () => {
  await ask('현재 모델 정보');
  await page.getByRole('button', { name: '최근 요청 (1)' }).click();
  await page.getByRole('button', { name: '"현재 모델 정보" 삭제' }).click();
  await expect.element(box).toHaveFocus();
});

test.each([
  ['A → [[entity:E7:고객]] 확인', ['A → ', { id: 'E7', name: '고객' }, ' 확인']],
  ['[[entity:E1:[요약] 고객]]', [{ id: 'E1', name: '[요약] 고객' }]],
  [
    '[[entity:E1:고객[구]]], [[entity:E2:a]]',
    [{ id: 'E1', name: '고객[구]' }, ', ', { id: 'E2', name: 'a' }],
  ],
  ['[[entity:E1]] <b>굵게</b>', ['[[entity:E1]] <b>굵게</b>']],
])('entities in %j', (text, pieces) => {
  expect(splitEntityLinks(text)).toEqual(pieces);
});
