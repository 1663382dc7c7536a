/*
 * Checks floating panels in a browser: moving and resizing, shrinking windows, stacking, and where
 * focus and keys go. Positions are compared as left, top, width and height in pixels, and the
 * expected numbers rest on a window of 1400 by 900. Most changes are awaited by polling, because
 * panels fade in and out and state settles after the event.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Dialog, FloatingPanel } from '@/ui/kit';

const panel = () => document.querySelector<HTMLElement>('.floating-panel')!;
/**
 * Offsets leave out CSS transforms, so the numbers hold even while the opening animation still
 * scales the panel.
 */
const place = () => [panel().offsetLeft, panel().offsetTop, panel().offsetWidth, panel().offsetHeight];

function pull(part: string, by: { x: number; y: number }) {
  const press = (target: EventTarget, type: string, x: number, y: number) =>
    target.dispatchEvent(new MouseEvent(type, { bubbles: true, clientX: x, clientY: y }));
  // With the panel's top at 150 and a header of 56, a press at 200 is above 206 and so counts as
  // on the header.
  press(document.querySelector(part)!, 'mousedown', 500, 200);
  return expect.poll(() => {
    // Sent anew with each poll. That does no harm, since the panel reckons from the point of the
    // press and does not add up the moves.
    press(window, 'mousemove', 500 + by.x, 200 + by.y);
    return place();
  });
}

test('a panel follows its header, but for the buttons there, and its grip, and opens afresh where it belongs', async () => {
  const draw = (isOpen: boolean) => (
    <FloatingPanel isOpen={isOpen}>
      <h4>
        구조 분석 <button type="button">실행</button>
      </h4>
    </FloatingPanel>
  );
  const screen = await render(draw(true));
  await expect.element(page.getByRole('dialog', { name: /구조 분석/ })).toBeVisible();
  // Centred: (1400 - 800) / 2 = 300 and (900 - 600) / 2 = 150.
  expect(place()).toEqual([300, 150, 800, 600]);

  await pull('.floating-panel button', { x: 50, y: -20 }).toEqual([300, 150, 800, 600]);
  await pull('.floating-panel h4', { x: 50, y: -20 }).toEqual([350, 130, 800, 600]);
  // Ends the drag; otherwise the moves of the next pull would shift the panel as well.
  window.dispatchEvent(new MouseEvent('mouseup'));
  // The grip changes the size alone: 800 - 100 = 700 and 600 + 10 = 610.
  await pull('.floating-panel-grip', { x: -100, y: 10 }).toEqual([350, 130, 700, 610]);
  window.dispatchEvent(new MouseEvent('mouseup'));

  await screen.rerender(draw(false));
  // The panel stays in the document until it has faded out, and its moved place is forgotten only
  // when it is gone.
  await expect.poll(panel).toBeNull();
  await screen.rerender(draw(true));
  await expect.poll(panel).not.toBeNull();
  expect(place()).toEqual([300, 150, 800, 600]);
});

test('a panel stays in sight when the window shrinks, and gets its size back', async () => {
  const wide = { width: window.innerWidth, height: window.innerHeight };
  await render(<FloatingPanel isOpen width={1000} height={500} />);
  await expect.poll(place).toEqual([200, 200, 1000, 500]);
  await page.viewport(900, 700);
  // A margin of 20 stays on both sides, 900 - 40 = 860, and below, 700 - 500 - 20 = 180.
  await expect.poll(place).toEqual([20, 180, 860, 500]);
  await page.viewport(wide.width, wide.height);
  // The width comes back, but the corner stays where the small window had pushed it.
  await expect.poll(place).toEqual([20, 180, 1000, 500]);
});

test('a dialog opened over a panel lies above it', async () => {
  const draw = (isAsking: boolean) => (
    <>
      <Dialog isOpen={isAsking}>
        <h5>지울까요?</h5>
      </Dialog>
      <FloatingPanel isOpen />
    </>
  );
  const screen = await render(draw(false));
  await screen.rerender(draw(true));
  await expect.element(page.getByText('지울까요?')).toBeVisible();
  // The point lies within the panel, which spans 300 to 1100 across and 150 to 750 down, so the
  // panel would be hit if it were in front.
  const inFront = document.elementFromPoint(700, 300);
  expect(inFront?.closest('.dialog-portal')).not.toBeNull();
});

test('of two panels the one lies in front that was opened, pressed or asked for last', async () => {
  const draw = (calls: number) => (
    <>
      <FloatingPanel isOpen calls={calls} height={500}>
        <h4>단어</h4>
      </FloatingPanel>
      <FloatingPanel isOpen height={400}>
        <h4>용어</h4>
      </FloatingPanel>
    </>
  );
  const screen = await render(draw(1));
  const inFront = () => document.elementFromPoint(700, 400)?.closest('.floating-panel')?.textContent;
  await expect.poll(inFront).toBe('용어');
  // A new value of `calls` raises the first panel, though it is drawn before the other.
  await screen.rerender(draw(2));
  await expect.poll(inFront).toBe('단어');
  await screen.rerender(draw(2));
  // Sent straight to the heading, because a real press at that place would hit the panel in front.
  page
    .getByText('용어')
    .element()
    .dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }));
  await expect.poll(inFront).toBe('용어');
});

test.each([
  { has: 'stayed in it', goesOn: 'where he opened it' },
  { has: 'turned to the page since', goesOn: 'there' },
])('who closes a panel by the keyboard and has $has goes on $goesOn', async ({ goesOn }) => {
  const draw = (isOpen: boolean) => (
    <>
      <button type="button">메뉴</button>
      <p>다이어그램</p>
      <FloatingPanel isOpen={isOpen}>
        <button type="button">닫기</button>
      </FloatingPanel>
    </>
  );
  const screen = await render(draw(false));
  const menu = page.getByRole('button', { name: '메뉴' });
  (menu.element() as HTMLElement).focus();
  await screen.rerender(draw(true));
  // A press on the page gives up the place in the menu button, so closing must not bring focus
  // back there.
  if (goesOn === 'there') await page.getByText('다이어그램').click({ force: true });
  const close = page.getByRole('button', { name: '닫기' });
  (close.element() as HTMLElement).focus();
  await screen.rerender(draw(false));
  await expect.element(close).not.toBeInTheDocument();
  expect(document.activeElement === menu.element()).toBe(goesOn !== 'there');
});

test('a key pressed after the focused button is gone goes to the window, not to the page', async () => {
  const heard: unknown[] = [];
  const hear = ({ key, target }: KeyboardEvent) => heard.push([key, target]);
  // Listening on the document while the event is still on its way down shows every key and its
  // target before the page's elements get it.
  document.addEventListener('keydown', hear, true);
  const draw = (isBusy: boolean) => (
    <FloatingPanel isOpen>
      <div inert={isBusy}>
        <button type="button">실행</button>
      </div>
    </FloatingPanel>
  );
  const screen = await render(draw(false));
  await page.getByRole('button', { name: '실행' }).click();
  await screen.rerender(draw(true));
  await expect.poll(() => document.activeElement).toBe(document.body);
  await userEvent.keyboard('{Delete}');
  // A single entry: the document hears the key at the panel and not at the body as well.
  expect(heard).toEqual([['Delete', panel()]]);
  expect(document.activeElement).toBe(panel());
  document.removeEventListener('keydown', hear, true);
});
