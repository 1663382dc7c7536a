/*
 * Checks copying a selection as a picture when the focus is lost or a step fails. Each test starts
 * with a diagram of one selected entity and a mocked clipboard that depends on `hasFocus`, and
 * then looks at the messages and the written blobs.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { selectNodes } from '@/diagram/selection/selection';
import { buildModel } from '../../../test/buildModel';
import { hearMessages } from '../../../test/hearMessages';
import { showDiagram } from '../../../test/showDiagram';
import { copySelectionToClipboard } from './selectionPicture';

let hasFocus: boolean;
let written: Blob[];

beforeEach(async () => {
  await showDiagram(buildModel({ 고객: ['#고객번호'] }, [], { key: 'sales' }));
  selectNodes(['고객']);
  [hasFocus, written] = [true, []];
  // A browser under test never loses the focus: this clipboard does what the real one does without it.
  vi.spyOn(document, 'hasFocus').mockImplementation(() => hasFocus);
  vi.spyOn(navigator.clipboard, 'write').mockImplementation(async ([item]) => {
    if (!hasFocus) throw new Error('Document is not focused');
    written.push(await item.getType('image/png'));
  });
});

afterEach(() => vi.restoreAllMocks());

test('the picture arrives though the user goes to another program at once', async () => {
  const said = hearMessages();
  const copying = copySelectionToClipboard();
  // By now the call has already run up to `write`, which still saw the focus; only the picture is
  // pending.
  hasFocus = false;
  await copying;
  expect(said).toEqual(['선택 영역이 클립보드에 이미지로 복사되었습니다.']);
  // The margins left and right of a selection take 30 each, so anything above 60 must come from
  // the box.
  expect((await createImageBitmap(written[0])).width).toBeGreaterThan(60);
});

test('a clipboard that refuses is named, but not blamed for a picture that fails', async () => {
  const said = hearMessages();
  const logged = vi.spyOn(console, 'error').mockReturnValue();
  // First round: the picture succeeds, but `write` throws, so the clipboard gets the warning.
  hasFocus = false;
  await copySelectionToClipboard();
  hasFocus = true;
  // Second round: the focus is back, but the picture fails, which is logged without a second
  // message.
  vi.spyOn(XMLSerializer.prototype, 'serializeToString').mockImplementation(() => {
    throw new Error('out of memory');
  });
  await copySelectionToClipboard();
  expect(logged).toHaveBeenLastCalledWith('이미지 캡처 중 오류:', expect.any(Error));
  expect(said).toEqual([expect.stringMatching(/^클립보드 복사 실패/)]);
  expect(written).toEqual([]);
});
