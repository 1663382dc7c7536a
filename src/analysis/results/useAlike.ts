import { useState } from 'react';

/**
 * What the user decides about one row often holds for all that are like it: then he is asked which of them he means.
 * `asking` goes to a `ConfirmDialog`, whose main button means them all; `pressOne` means the row alone.
 */
export function useAlike<Row>(alikeOf: (row: Row) => Row[], onDecide: (rows: Row[]) => void) {
  const [asked, setAsked] = useState<{ row: Row; alike: Row[] }>();
  const close = () => setAsked(undefined);
  const decide = (rows: Row[]) => {
    close();
    onDecide(rows);
  };
  return {
    asked,
    press(row: Row) {
      const alike = alikeOf(row);
      if (alike.length > 1) setAsked({ row, alike });
      else decide([row]);
    },
    pressOne: () => asked && decide([asked.row]),
    asking: {
      isOpen: !!asked,
      title: '일괄 변경 확인',
      onClose: close,
      onRequestClose: close,
      onConfirm: () => asked && decide(asked.alike),
    },
  };
}
