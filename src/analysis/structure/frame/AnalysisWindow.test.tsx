/*
 * Checks in a real browser layout that the results of an analysis window stay above its footer
 * when the settings unfold in little height.
 */
import { Shapes } from 'lucide-react';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { AnalysisWindow } from './AnalysisWindow';

test('in a low window, unfolded settings push no result under the buttons below', async () => {
  // The frame is 700 pixels high at most but gives way to the viewport, so 480 leaves it short of
  // room.
  await page.viewport(853, 480);
  await render(
    <AnalysisWindow
      isOpen
      title="분류"
      icon={Shapes}
      width={800}
      height={700}
      runLabel="실행"
      busyText=""
      run={undefined}
      settings={{ title: '설정', content: <div style={{ height: 250 }} /> }}
      onRun={() => {}}
      onClose={() => {}}
    >
      <p className="shrink-0">결과</p>
    </AnalysisWindow>,
  );
  await page.getByText('설정').click();
  const result = page.getByText('결과').element().getBoundingClientRect();
  const close = page.getByRole('button', { name: '닫기' }).element().getBoundingClientRect();
  expect(result.bottom).toBeLessThanOrEqual(close.top);
  // Gives the page a large viewport again after the measurement.
  await page.viewport(1400, 900);
});
