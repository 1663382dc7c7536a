/*
 * Tests `Dialog` and `Drawer` in a real browser, since focus, stacking, pointer hits and measured
 * widths all depend on one. Small components stand in for screens: nested dialogs, an opener that
 * disappears, and a button that fills the window behind its dialog. The theme is loaded because
 * several checks depend on its styles.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button, Dialog, Drawer } from '@/ui/kit';
import '@/ui/theme.css';

/**
 * The name looked for is the heading or title, so each search also checks that the dialog is named
 * by it.
 */
const dialog = (name: string) => page.getByRole('dialog', { name });

/**
 * `depth` counts the open dialogs. Each close takes one off the current value, so an Escape that
 * reached both dialogs would go from 2 to 0 and fail the test.
 */
function Screen() {
  const [depth, setDepth] = useState(0);
  const close = () => setDepth((current) => current - 1);
  return (
    <>
      <Button onClick={() => setDepth(1)}>열기</Button>
      <Dialog isOpen={depth > 0} onRequestClose={close} onClose={close}>
        <h5>모델 정보</h5>
        <Button onClick={() => setDepth(2)}>더 보기</Button>
        <Dialog isOpen={depth > 1} onRequestClose={close}>
          <h5>자세히</h5>
        </Dialog>
      </Dialog>
    </>
  );
}

test('Escape closes only the dialog in front, and the focus goes back to who opened it', async () => {
  await render(<Screen />);
  await page.getByText('열기').click();
  await page.getByText('더 보기').click();
  await expect.element(dialog('자세히')).toBeVisible();

  await userEvent.keyboard('{Escape}');
  await expect.element(page.getByText('더 보기')).toHaveFocus();
  await expect.element(dialog('자세히')).not.toBeInTheDocument();
  await expect.element(dialog('모델 정보')).toBeVisible();

  // With the focus in no field or button, the key goes to the body, and must still close the
  // dialog.
  (document.activeElement as HTMLElement).blur();
  await userEvent.keyboard('{Escape}');
  await expect.element(dialog('모델 정보')).not.toBeInTheDocument();
  await expect.element(page.getByText('열기')).toHaveFocus();
  // The last dialog must take its portal and the class on the body with it.
  expect(document.querySelector('.dialog-portal')).toBeNull();
  expect(document.body).not.toHaveClass('dialog-open');
});

/**
 * The opener is removed while the dialog is open and comes back as a new element, so there is no
 * old one to return the focus to. The long timeout keeps the closing dialog on the page while the
 * test looks.
 */
function FromMenu() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      {!isOpen && <Button onClick={() => setOpen(true)}>메뉴 항목</Button>}
      <Dialog isOpen={isOpen} closeTimeoutMS={60_000}>
        <Button onClick={() => setOpen(false)}>닫기</Button>
      </Dialog>
    </>
  );
}

test('a dialog that is closing keeps no keys, even when who opened it is gone', async () => {
  await render(<FromMenu />);
  await page.getByText('메뉴 항목').click();
  await page.getByText('닫기').click();
  // The focus must have left the closing dialog, though it is still in the document.
  await expect.element(document.body).toHaveFocus();
});

/**
 * The opener covers the whole window, so a press that gets past the dialog lands on it and is
 * counted by `onBehind`.
 */
function Question({ onBehind }: { onBehind: () => void }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button className="fixed inset-0 h-full" onMouseDown={onBehind} onClick={() => setOpen(true)}>
        삭제
      </Button>
      <Dialog isOpen={isOpen} onRequestClose={() => setOpen(false)}>
        <Button onClick={() => setOpen(false)}>취소</Button>
      </Dialog>
    </>
  );
}

test('a double click on a button opens or closes a dialog once, and hits nothing else', async () => {
  const onBehind = vi.fn();
  await render(<Question onBehind={onBehind} />);
  // Both clicks hit the same spot. The delay gives the dialog time to open or close in between, so
  // the second click meets the changed page.
  const doubleClick = async (name: string, x: number) => {
    const button = page.getByRole('button', { name });
    await button.click({ clickCount: 2, delay: 100, position: { x, y: 20 } });
  };
  await doubleClick('삭제', 10);
  await expect.element(page.getByRole('dialog')).toBeVisible();
  // The one call is the press that opened the dialog; the second press must not get through.
  expect(onBehind).toHaveBeenCalledOnce();
  await doubleClick('취소', 20);
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  // Still the call from before: neither press on the cancel button reached the one behind.
  expect(onBehind).toHaveBeenCalledOnce();
});

test('the Escape that ends a composition leaves the dialog open', async () => {
  const onRequestClose = vi.fn();
  await render(
    <Dialog isOpen onRequestClose={onRequestClose}>
      <input aria-label="이름" />
    </Dialog>,
  );
  const field = (await page.getByLabelText('이름').findElement()) as HTMLElement;
  // Built by hand to set `isComposing`, which marks keys that an input method is using. It
  // bubbles, so that listeners above the field hear it.
  const press = (isComposing: boolean) =>
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', isComposing, bubbles: true }));
  press(true);
  expect(onRequestClose).not.toHaveBeenCalled();
  // The same key without a composition does ask to close, which proves that the first event was
  // ignored for its flag and not simply unheard.
  press(false);
  expect(onRequestClose).toHaveBeenCalledOnce();
});

// A page of 1400 px leaves the width alone, and a missing width gives the default of 520. On 900
// px the asked 800 shrinks to 672, unless the class `dialog-wide` keeps it; on 600 px it becomes
// 576.
test.each([
  { page: 1400, width: 800, expected: 800 },
  { page: 900, width: 800, expected: 672 },
  { page: 1400, width: undefined, expected: 520 },
  { page: 600, width: 800, expected: 576 },
  { page: 900, width: 800, className: 'dialog-wide', expected: 800 },
])('a dialog of $width px on a page of $page px is $expected px wide', async (sample) => {
  await page.viewport(sample.page, 900);
  await render(<Dialog isOpen width={sample.width} className={sample.className} closable={false} />);
  const box = await page.getByRole('dialog').findElement();
  // `offsetWidth` is the width in the layout, so a scaling animation on opening can't disturb it.
  expect((box as HTMLElement).offsetWidth).toBe(sample.expected);
  // Gives the later tests their wide page back.
  await page.viewport(1400, 900);
});

test('a press beside the drawer asks to close it, even without a visible backdrop', async () => {
  const onRequestClose = vi.fn();
  await render(<Drawer isOpen title="설정" showBackdrop={false} onRequestClose={onRequestClose} />);
  await expect.element(dialog('설정')).toBeInTheDocument();
  // The drawer is on the right, so this point near the top left lies beside it. `force` skips the
  // check that the body itself would be hit, as the overlay lies over it.
  await userEvent.click(document.body, { position: { x: 50, y: 50 }, force: true });
  expect(onRequestClose).toHaveBeenCalledOnce();
});

// The heading is as high as the window, so the buttons would lie below its edge without help from
// the styles.
test('a dialog higher than the window opens at its title, though the focus is on its last button', async () => {
  await render(
    <Dialog isOpen>
      <h5 style={{ height: innerHeight }}>엑셀 내보내기</h5>
      <div className="dialog-buttons">
        <Button autoFocus>확인</Button>
      </div>
    </Dialog>,
  );
  await expect.element(page.getByText('확인')).toHaveFocus();
  await expect.element(page.getByText('확인')).toBeInViewport();
  // The focused button is in view although the overlay hasn't scrolled, so the title is still at
  // the top.
  expect(document.querySelector('.dialog-overlay')?.scrollTop).toBe(0);
});
