/*
 * Renders a provider and checks that components and plain functions reach its client while it is
 * mounted, and no client afterwards.
 */
import * as React from 'react';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { createSorvelProvider, getSorvel, useTrace } from './sorvelSdk';

const { SorvelProvider, useSorvel } = createSorvelProvider(React);

function Name() {
  return useSorvel()?.serviceName ?? 'none';
}

test('screens find the client of their provider, and none once it is gone', async () => {
  // Every path gets this answer; the two finite times are what the clock comparison needs.
  vi.stubGlobal('fetch', async () => Response.json({ serverReceiveTime: 1, serverSendTime: 1 }));
  const page = await render(
    <SorvelProvider config={{ serviceName: 'gallery' }}>
      <Name />
    </SorvelProvider>,
  );
  await expect.element(page.getByText('gallery')).toBeVisible();
  const { span, startChild } = useTrace('look');
  expect([span?.context, startChild('part').context]).toEqual([expect.anything(), expect.anything()]);

  await page.unmount();
  expect(getSorvel()).toBeNull();
  // Without a client `startChild` still returns something to call, only without a context.
  expect(useTrace('look').startChild('part').context).toBeUndefined();
  vi.unstubAllGlobals();
});
