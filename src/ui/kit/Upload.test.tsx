/*
 * Runs the upload control in a browser with made-up files and checks what its callbacks receive
 * and what the page shows. The first test covers how a new file meets the limit, the second how a
 * file is refused, listed and removed. Both use the drop area, because its input is the one that
 * carries the label they look for.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Upload, type UploadProps } from './Upload';

const file = (name: string, size = 1) => new File(['x'.repeat(size)], name);

// With a limit of one the new file replaces the listed one, while a full list of two stays as it
// was.
test.each([
  { when: 'there is room', uploadLimit: 2, listed: ['a'], expected: ['a', 'new'] },
  { when: 'only one is wanted', uploadLimit: 1, listed: ['a'], expected: ['new'] },
  { when: 'the list is full', uploadLimit: 2, listed: ['a', 'b'], expected: ['a', 'b'] },
])('a chosen file when $when', async ({ uploadLimit, listed, expected }) => {
  const onChange = vi.fn<NonNullable<UploadProps['onChange']>>();
  const fileList = listed.map((name) => file(name));
  await render(<Upload draggable fileList={fileList} uploadLimit={uploadLimit} onChange={onChange} />);
  await page.getByLabelText('파일 선택').upload(file('new'));
  // The callback is expected even for the full list, where the names before and after are equal.
  expect(onChange).toHaveBeenCalledOnce();
  const [next, previous] = onChange.mock.calls[0]!;
  expect([next.map(({ name }) => name), previous]).toEqual([expected, fileList]);
});

test('a refused file is explained and not listed; a listed one can be taken away', async () => {
  const onFileRemove = vi.fn();
  // A text refuses the choice and becomes the alert, while true lets it in.
  const beforeUpload = ([first]: File[]) => (first?.name === 'big' ? '파일이 너무 큽니다.' : true);
  await render(<Upload draggable beforeUpload={beforeUpload} onFileRemove={onFileRemove} />);
  const chooser = page.getByLabelText('파일 선택');
  await chooser.upload(file('big'));
  await expect.element(page.getByRole('alert')).toHaveTextContent('파일이 너무 큽니다.');
  await expect.element(page.getByRole('listitem')).not.toBeInTheDocument();

  // 1500 bytes are shown as thousands and rounded, 1.5 to 2, and the name and size run together in
  // the item's text.
  await chooser.upload(file('model.json', 1500));
  await expect.element(page.getByRole('listitem')).toHaveTextContent('model.json2 kb');
  await page.getByRole('button', { name: 'model.json 제거' }).click();
  expect(onFileRemove).toHaveBeenCalledWith([]);
});
