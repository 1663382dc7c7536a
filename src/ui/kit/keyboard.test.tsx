/*
 * Drives the kit by keyboard in a real browser: Tab inside a dialog, Enter while Hangul is being
 * composed, and Enter around a disabled submit button. Composition is played through the browser's
 * debugging protocol, as a text update per step, a key press where needed, and then the committed
 * text. The two small components hold the text as a screen would, one at once and one late.
 */
import { type SyntheticEvent, useState } from 'react';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button, Dialog, Input } from '@/ui/kit';

test('Tab stays in the dialog in front, even when the focus got lost', async () => {
  await render(
    <>
      <Button>뒤에</Button>
      <Dialog isOpen>
        <Button>첫째</Button>
        <Button>둘째</Button>
      </Dialog>
    </>,
  );
  await page.getByText('둘째').click();
  const reached: (string | null | undefined)[] = [];
  for (let i = 0; i < 4; i++) {
    // After two steps the focus falls back to the page itself; the next Tab must still enter the
    // dialog rather than reach the button behind it.
    if (i === 2) (document.activeElement as HTMLElement).blur();
    await userEvent.tab();
    const focused = document.activeElement;
    // The close button is known by its label, the others by their text.
    reached.push(focused?.getAttribute('aria-label') ?? focused?.textContent);
  }
  expect(reached).toEqual(['닫기', '첫째', '닫기', '첫째']);
});

/** Takes what is typed a moment later, as a screen does that asks the store first. */
function Search({ onSubmit }: { onSubmit: (event: SyntheticEvent) => void }) {
  // The output below shows this state, so the test can compare what the screen received with what
  // the field displays.
  const [text, setText] = useState('');
  return (
    <form onSubmit={onSubmit}>
      <Input
        aria-label="검색"
        value={text}
        onChange={({ target: { value } }) => setTimeout(setText, 0, value)}
        onKeyDown={(event) => event.key === 'Enter' && onSubmit(event)}
      />
      <output>{text}</output>
      <button type="submit">찾기</button>
    </form>
  );
}

test('Hangul composed in a slow field loses and doubles nothing, and its Enter submits nothing', async () => {
  const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  await render(<Search onSubmit={onSubmit} />);
  await page.getByLabelText('검색').click();

  const session = cdp() as unknown as { send: (method: string, values: object) => Promise<void> };
  // Each row holds the finished syllable first, then the stages it passes through while being
  // typed.
  for (const [syllable, ...steps] of [
    ['고', 'ㄱ', '고'],
    ['객', 'ㄱ', '개', '객'],
    ['번', 'ㅂ', '버', '번'],
    ['호', 'ㅎ', '호'],
  ]) {
    for (const text of steps) {
      await session.send('Input.imeSetComposition', { text, selectionStart: 1, selectionEnd: 1 });
    }
    // Only the last syllable meets an Enter, sent before its text is committed. Its key reads
    // "Enter", so the handler in Search would submit if the event reached it.
    if (syllable === '호') {
      // What the browser reports for a key that goes to the composition.
      await session.send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        key: 'Enter',
        windowsVirtualKeyCode: 229,
      });
    }
    // Committing replaces the composed text and ends the composition.
    await session.send('Input.insertText', { text: syllable });
  }
  await expect.element(page.getByLabelText('검색')).toHaveValue('고객번호');
  await expect.element(page.getByRole('status')).toHaveTextContent('고객번호');
  expect(onSubmit).not.toHaveBeenCalled();
  // An Enter outside a composition must still submit; otherwise the check above would pass for a
  // field that swallows every Enter.
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).toHaveBeenCalled();
});

function Name({ onEnter }: { onEnter: (name: string) => void }) {
  const [text, setText] = useState('');
  return (
    <Input
      aria-label="이름"
      value={text}
      onChange={({ target: { value } }) => setText(value)}
      onEnter={() => onEnter(text)}
    />
  );
}

test('Enter that picks a sign or a Chinese character from a list does nothing else', async () => {
  const entered: string[] = [];
  await render(<Name onEnter={(name) => entered.push(name)} />);
  await page.getByLabelText('이름').click();
  const session = cdp() as unknown as { send: (method: string, values: object) => Promise<void> };
  // The key says only "Process" here, so the physical code is what tells that it was Enter.
  const enter = { type: 'rawKeyDown', code: 'Enter', key: 'Process', windowsVirtualKeyCode: 229 };
  // Each pair is the composed character and the one committed. Where they differ, Enter picked
  // from a list; where they are equal, as in "면면", it ended the syllable and counts as a real
  // Enter.
  for (const [typed, taken] of ['ㅁ※', '고高', 'ㅍA', '면면', 'ㄹ㎡', 'ㅋㅋ']) {
    await session.send('Input.imeSetComposition', { text: typed, selectionStart: 1, selectionEnd: 1 });
    await session.send('Input.dispatchKeyEvent', enter);
    await session.send('Input.insertText', { text: taken });
    // Leaves time for the commit to be rendered and a late onEnter to run before the next
    // composition starts.
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
  // Both entries include the syllable just committed, so onEnter has to run after the new text has
  // arrived.
  expect(entered).toEqual(['※高A면', '※高A면㎡ㅋ']);
});

test('a disabled submit button takes the focus but submits nothing', async () => {
  const onSubmit = vi.fn((event: { preventDefault: () => void }) => event.preventDefault());
  await render(
    <form onSubmit={onSubmit}>
      <Input aria-label="이름" />
      <Button type="submit" disabled>
        저장
      </Button>
    </form>,
  );
  await page.getByLabelText('이름').click();
  // Enter in a field submits its form through the submit button, so this path is tried as well as
  // the button itself.
  await userEvent.keyboard('{Enter}');
  await userEvent.tab();
  await expect.element(page.getByRole('button', { name: '저장' })).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  expect(onSubmit).not.toHaveBeenCalled();
});
