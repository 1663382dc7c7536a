/*
 * Renders the name conflict dialog in a real browser and checks what depends on layout, focus and
 * wording. The conflicts are built by one helper with only the fields the dialog reads, and each
 * test overrides those that matter to it. Both style sheets are imported because visibility and
 * the focus ring depend on them.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AttributeConflict } from '@/model/relationships/keyChange';
import { AttributeConflictDialog } from './AttributeConflictDialog';
import '@/ui/theme.css';
import './relationships.css';

/**
 * The fields are spread last, so they override the defaults, and the cast covers what is left out.
 * Without isDifferent or a match flag a conflict counts as neither.
 */
const conflictsOf = (names: string[], fields: Partial<AttributeConflict> = {}) =>
  names.map((name) => ({
    sourceItem: { id: name, text: name },
    existingItem: { isIdentifier: false, text: name },
    sourceEntityName: '장바구니',
    targetEntityName: '주문',
    attributeName: name,
    ...fields,
  })) as unknown as AttributeConflict[];

test('in a low window the question and its buttons are in sight together', async () => {
  // With a root font of 16 pixels the list's 100vh - 30rem comes to 0 here, so its height falls
  // back to the lower bound of 10.5rem and the list has to scroll.
  await page.viewport(853, 480);
  await render(
    <AttributeConflictDialog
      isOpen
      conflicts={conflictsOf(['고객번호', '상품번호', '옵션순번'])}
      onConfirm={() => {}}
      onCancel={() => {}}
    />,
  );
  await expect.element(page.getByText('속성명 충돌')).toBeInViewport({ ratio: 1 });
  await expect.element(page.getByRole('button', { name: '대체' })).toBeInViewport({ ratio: 1 });
  // Gives the tests that follow a roomy window again.
  await page.viewport(1400, 900);
});

/**
 * Opens the dialog by a click, as focus set after a mouse press need not show a ring by itself.
 */
function Drawing({ conflicts }: { conflicts: AttributeConflict[] }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setOpen(true)}>
        관계선
      </button>
      <AttributeConflictDialog
        isOpen={isOpen}
        conflicts={conflicts}
        onConfirm={() => {}}
        onCancel={() => {}}
      />
    </>
  );
}

// The second case has one conflict marked isDifferent among two, which is enough to make adding
// the default.
test.each([
  { answer: '대체', conflicts: conflictsOf(['고객번호']) },
  {
    answer: '추가 (_dup1)',
    conflicts: [...conflictsOf(['고객번호']), ...conflictsOf(['번호'], { isDifferent: true })],
  },
])('after drawing with the mouse a ring shows that Enter means $answer', async ({ answer, conflicts }) => {
  await render(<Drawing conflicts={conflicts} />);
  await userEvent.click(page.getByRole('button', { name: '관계선' }));
  const button = page.getByRole('button', { name: answer });
  await expect.element(button).toHaveFocus();
  expect(getComputedStyle(button.element()).outlineStyle).toBe('solid');
});

test('the text on "추가" names what it shares', async () => {
  const conflicts = [...conflictsOf(['회사번호'], {}), ...conflictsOf(['번호'], { isDifferent: true })];
  await render(
    <AttributeConflictDialog isOpen conflicts={conflicts} onConfirm={() => {}} onCancel={() => {}} />,
  );
  await expect.element(page.getByText('(회사번호: 기존 속성을 함께 사용)')).toBeVisible();
});

test('an attribute that is called otherwise is shown with its name, which stays', async () => {
  // Its text differs from the conflict's attribute name, so the dialog shows it with its physical
  // name. As it is the only conflict, the replace text speaks of staying and not of deleting.
  const existingItem = { id: '작성자', text: '작성자', physicalName: 'member_no' };
  const conflicts = conflictsOf(['고유번호'], { existingItem });
  await render(
    <AttributeConflictDialog isOpen conflicts={conflicts} onConfirm={() => {}} onCancel={() => {}} />,
  );
  await expect.element(page.getByText('작성자 (member_no)')).toBeVisible();
  await expect.element(page.getByText('기존 속성이 이름 그대로 남아 관계속성이 됩니다')).toBeVisible();
});
