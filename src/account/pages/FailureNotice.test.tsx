/*
 * Renders the notice in a small scrolling box, first without and then with a failure, and expects
 * the alert to be scrolled into view.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { FailureNotice } from './FailureNotice';

test('a failure comes into view, however far down its form was sent from', async () => {
  // The filler of 1000 pixels in a box of 200 keeps button and notice from being visible together.
  const form = (failure?: string) => (
    <div style={{ height: 200, overflow: 'auto' }}>
      <FailureNotice text={failure} />
      <div style={{ height: 1000 }} />
      <button type="button">보내기</button>
    </div>
  );
  const screen = await render(form());
  screen.getByRole('button').element().scrollIntoView();
  await screen.rerender(form('이미 가입된 계정입니다.'));
  await expect.element(screen.getByRole('alert')).toBeInViewport();
});
