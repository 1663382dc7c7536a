/*
 * Drives `toast` in a real browser, from pushing messages to their removal by key, all at once, by
 * time or by the close button. Containers live in a map of the toast module and outlast a single
 * message, so the second test can reuse the default one from the first.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { Notification, toast } from '@/ui/kit';

const message = (text: string) => <Notification duration={0}>{text}</Notification>;
const shownIn = (container: Element) => [...container.children].map(({ textContent }) => textContent);

test('two first messages at once share one container; another place gets its own', async () => {
  // The pushes start before any container is drawn: the second must find the promise stored by the
  // first. Without a placement the third goes to 'default'.
  const keys = await Promise.all([
    toast.push(message('저장했습니다.'), { placement: 'top-center' }),
    toast.push(message('복사했습니다.'), { placement: 'top-center' }),
    toast.push(message('내보냈습니다.')),
  ]);
  await expect.element(page.getByText('내보냈습니다.')).toBeVisible();
  expect([...document.querySelectorAll('.toast')].map(shownIn)).toEqual([
    ['저장했습니다.', '복사했습니다.'],
    ['내보냈습니다.'],
  ]);

  // A key is offered to every container, so one that is unknown must do no harm.
  toast.remove('unknown');
  toast.remove(keys[0]);
  await expect.element(page.getByText('저장했습니다.')).not.toBeInTheDocument();
  await expect.element(page.getByText('복사했습니다.')).toBeVisible();

  toast.removeAll();
  await expect.element(page.getByText('복사했습니다.')).not.toBeInTheDocument();
  await expect.element(page.getByText('내보냈습니다.')).not.toBeInTheDocument();
});

test('a message waits until the window is in view, and goes by itself or when closed', async () => {
  // Only the getter is replaced, and it is restored even if the test fails.
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  onTestFinished(() => isHidden.mockRestore());
  await toast(<Notification duration={50}>아무도 못 봤습니다.</Notification>);
  // Waits far beyond the 50 milliseconds, so a timer running while hidden would show.
  await new Promise((resolve) => setTimeout(resolve, 700));
  await expect.element(page.getByText('아무도 못 봤습니다.')).toBeVisible();
  isHidden.mockReturnValue(false);
  // Changing the mocked value fires no event by itself.
  document.dispatchEvent(new Event('visibilitychange'));
  await expect.element(page.getByText('아무도 못 봤습니다.')).not.toBeInTheDocument();

  await toast(<Notification duration={50}>곧 사라집니다.</Notification>);
  await toast(
    <Notification duration={0} closable>
      닫을 수 있습니다.
    </Notification>,
  );
  await expect.element(page.getByText('곧 사라집니다.')).not.toBeInTheDocument();
  await page.getByRole('button', { name: '닫기' }).click();
  await expect.element(page.getByText('닫을 수 있습니다.')).not.toBeInTheDocument();
});
