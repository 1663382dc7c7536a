import { type ComponentType, createElement, useEffect, useEffectEvent, useState } from 'react';
import { tellUser } from '@/core/bus/tellUser';
import type { KeptName } from '@/core/state/keepers';
import { loadKept } from '@/core/state/keptPlaces';
import { lazyPart } from '@/ui/lazyPart';
import type { WindowProps } from './openWindow';

const UNREADABLE =
  '저장된 사전과 분석 결과를 지금은 읽을 수 없어 창을 열지 않았습니다. 지워진 것은 아니니 잠시 후 다시 열거나 프로그램을 다시 시작해 보세요.';

interface Kept {
  /** The maps of records that the window reads. */
  names: KeptName[];
  content: ComponentType<WindowProps>;
}

function KeptWindow({ names, content, ...props }: Kept & WindowProps) {
  const { isOpen, calls, onClose } = props;
  const [isReady, setIsReady] = useState(false);
  const open = useEffectEvent(async () => {
    if (isReady) return;
    if (await loadKept(...names)) return setIsReady(true);
    tellUser(UNREADABLE, 'warning');
    onClose();
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: each call is another try
  useEffect(() => {
    if (isOpen) void open();
  }, [isOpen, calls]);
  return isReady && createElement(content, props);
}

/**
 * A window over records that outlive the page: it opens once they are read. While they can't be read it says
 * so, since an empty window would pass for lost work.
 */
export function keptWindow(
  names: KeptName[],
  load: () => Promise<{ default: ComponentType<WindowProps> }>,
): ComponentType<WindowProps> {
  const content = lazyPart(load);
  return (props) => createElement(KeptWindow, { ...props, names, content });
}
