/*
 * Asks for the analysis of a script whose reading fails, and expects exactly one message.
 */
import { expect, test, vi } from 'vitest';
import { renderInStore } from '../../../../test/renderInStore';
import { press, said, startAfresh } from '../../../../test/windowUnderTest';
import { SqlFileProcessor } from './SqlFileProcessor';

test('a script that can no longer be read is told of', async () => {
  startAfresh();
  const file = new File(['SELECT 1;'], 'a.sql');
  // A file made in memory would stay readable, so the failure is put in by hand.
  vi.spyOn(file, 'arrayBuffer').mockRejectedValue(new DOMException('gone', 'NotFoundError'));
  await renderInStore(<SqlFileProcessor file={file} />);
  await press('분석');
  await expect.poll(() => said).toHaveLength(1);
});
