import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import type { AttributeConflict } from '@/model/relationships/keyChange';
import { AttributeConflictDialog } from './AttributeConflictDialog';
import './relationships.css';

test('in a low window the question and its buttons are in sight together', async () => {
  await page.viewport(853, 480);
  const conflicts = ['고객번호', '상품번호', '옵션순번'].map((name) => ({
    sourceItem: { id: name },
    existingItem: { isIdentifier: false },
    sourceEntityName: '장바구니',
    targetEntityName: '주문',
    attributeName: name,
  }));
  await render(
    <AttributeConflictDialog
      isOpen
      conflicts={conflicts as unknown as AttributeConflict[]}
      onConfirm={() => {}}
      onCancel={() => {}}
    />,
  );
  await expect.element(page.getByText('속성명 충돌')).toBeInViewport({ ratio: 1 });
  await expect.element(page.getByRole('button', { name: '대체' })).toBeInViewport({ ratio: 1 });
  await page.viewport(1400, 900);
});
