/*
 * Checks in a browser that StepHead keeps long text clear of its button, and when that button is
 * disabled.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { StepHead } from './StepHead';
import { type ShownStep, ShownStepContext } from './useStepRun';

test('a long name without spaces ends before the button', async () => {
  // Eight copies of an eight-letter name make 64 letters without a space to break at, inside a box
  // 600 pixels wide.
  const { getByText, getByRole } = await render(
    <div style={{ width: 600 }}>
      <StepHead runLabel="실행" onRun={() => {}}>
        <span>분석 대상: {'전력시장운영규칙'.repeat(8)}</span>
      </StepHead>
    </div>,
  );
  const name = getByText(/분석 대상/)
    .element()
    .getBoundingClientRect();
  expect(name.right).toBeLessThan(getByRole('button').element().getBoundingClientRect().left);
});

test.each([false, true])(
  'without work a step can run only when it is out of date: %s',
  async (isOutdated) => {
    const { getByRole } = await render(
      <ShownStepContext value={{ isOutdated } as ShownStep}>
        <StepHead runLabel="실행" hasWork={false} onRun={() => {}}>
          {null}
        </StepHead>
      </ShownStepContext>,
    );
    // An enabled button has no aria-disabled attribute, so the property reads null rather than
    // 'false'.
    expect(getByRole('button').element().ariaDisabled).toBe(isOutdated ? null : 'true');
  },
);
