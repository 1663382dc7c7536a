/*
 * Renders small display parts in a real browser and compares the text they leave on the page, then
 * follows a tooltip through hover and leave. The table covers the cases where a part shortens,
 * adds or drops text.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Avatar, Badge, Button, LoadingOverlay, Tooltip } from '@/ui/kit';

// The cap of 99+ applies only to a badge that sits on something. Five avatars give three and "+2",
// and a single step of one adds no count.
test.each([
  { what: 'a large count on a bell', element: <Badge content={120}>종</Badge>, text: '99+종' },
  { what: 'a large count alone', element: <Badge content={120} />, text: '120' },
  { what: 'a dot', element: <Badge>종</Badge>, text: '종' },
  {
    what: 'avatars beyond the limit',
    element: (
      <Avatar.Group>
        {[...'가나다라마'].map((name) => (
          <Avatar key={name}>{name}</Avatar>
        ))}
      </Avatar.Group>
    ),
    text: '가나다+2',
  },
  {
    what: 'progress in steps',
    element: <LoadingOverlay loading message="저장 중..." progress={{ current: 3, total: 10 }} />,
    text: '저장 중... (3/10)',
  },
  {
    what: 'progress in one step',
    element: <LoadingOverlay loading message="저장 중..." progress={{ current: 1, total: 1 }} />,
    text: '저장 중...',
  },
  { what: 'nothing to wait for', element: <LoadingOverlay loading={false} message="저장 중..." />, text: '' },
])('$what reads "$text"', async ({ element, text }) => {
  const { container } = await render(element);
  // textContent joins the text of nested elements without spaces, hence "99+종"; a dot adds nothing
  // to it.
  expect(container.textContent).toBe(text);
});

test('a hint names its icon, and shows while the pointer rests there', async () => {
  await render(
    <Tooltip title="저장">
      <Button icon={<svg aria-hidden="true" />} />
    </Tooltip>,
  );
  // A locator looks the element up at each use, so it can be made before the hint exists.
  const hint = page.getByRole('tooltip');
  // The icon is hidden from assistive technology and the button has no text, so finding it by this
  // name proves that the tooltip supplies it.
  await page.getByRole('button', { name: '저장' }).hover();
  await expect.element(hint).toHaveTextContent('저장');
  await userEvent.unhover(page.getByRole('button', { name: '저장' }));
  await expect.element(hint).not.toBeInTheDocument();
});
