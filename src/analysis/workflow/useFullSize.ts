import { useState } from 'react';
import type { Size } from '@/model/records/nodes';

/** Room around a window that fills the page. */
const MARGIN_PX = 40;

/** Lets the user make a floating window as large as the page, and back. */
export function useFullSize(usual: Size) {
  const [fullSize, setFullSize] = useState<Size>();
  return {
    isFullSize: !!fullSize,
    toggleSize: () =>
      setFullSize(
        fullSize
          ? undefined
          : { width: window.innerWidth - MARGIN_PX, height: window.innerHeight - MARGIN_PX },
      ),
    /** Properties for the `FloatingPanel`. */
    frame: { ...(fullSize ?? usual), resizable: !fullSize },
  };
}
