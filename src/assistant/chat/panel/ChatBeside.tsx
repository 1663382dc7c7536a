import { type CSSProperties, type ReactNode, Suspense, useEffect, useState, type WheelEvent } from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { useAppDispatch, useAppSelector } from '@/core/state/store';
import { setSideNavCollapse } from '@/core/state/themeSlice';
import { lazyPart } from '@/ui/lazyPart';
import './beside.css';

const AiChatPanel = lazyPart(() => import('./AiChatPanel'));

const WIDTH = 450;
/** How long the panel slides, as in the style sheet. */
const SLIDE_MS = 300;
const SCALE = { step: 0.05, least: 0.6, most: 1.5 };

/**
 * `children` with the assistant at their right edge. The panel slides over them, and only when it rests do they make
 * room for it: a diagram that got narrower frame by frame would never keep up.
 */
export function ChatBeside({ children }: { children: ReactNode }) {
  const [isOpen, setIsOpen] = useState(false);
  const [isSliding, setIsSliding] = useState(false);
  const [hasOpened, setHasOpened] = useState(false);
  const [scale, setScale] = useState(1);
  const isPanelShut = useAppSelector((state) => state.theme.layout.sideNavCollapse);
  /** The side panel was folded to make room, and comes back with the room. */
  const [hasFoldedPanel, setHasFoldedPanel] = useState(false);
  const dispatch = useAppDispatch();

  const slide = (next: boolean) => {
    if (next === isOpen) return;
    setIsOpen(next);
    setIsSliding(true);
  };
  useEvent('TOGGLE-CHAT', () => {
    setHasOpened(true);
    if (!isOpen) {
      setHasFoldedPanel(!isPanelShut);
      dispatch(setSideNavCollapse(true));
    }
    slide(true);
  });
  const close = () => {
    if (hasFoldedPanel) dispatch(setSideNavCollapse(false));
    slide(false);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: turning round on the way takes its time again
  useEffect(() => {
    if (!isSliding) return;
    const timer = setTimeout(() => setIsSliding(false), SLIDE_MS);
    return () => clearTimeout(timer);
  }, [isSliding, isOpen]);

  const zoom = ({ ctrlKey, metaKey, deltaY }: WheelEvent) => {
    if (!(ctrlKey || metaKey) || !deltaY) return;
    const next = Math.round((scale - Math.sign(deltaY) * SCALE.step) * 100) / 100;
    setScale(Math.min(Math.max(next, SCALE.least), SCALE.most));
  };
  const place = isSliding ? (isOpen ? 'opening' : 'closing') : isOpen ? 'open' : 'closed';
  const style = { '--chat-width': `${WIDTH * scale}px` };

  return (
    <div className="chat-beside" data-chat={place} style={style as CSSProperties}>
      <div className="chat-neighbour">{children}</div>
      <aside className="chat-place" inert={!isOpen} onWheel={zoom}>
        <div className="h-full" style={{ zoom: scale }}>
          <Suspense>{hasOpened && <AiChatPanel isOpen={isOpen} onClose={close} />}</Suspense>
        </div>
      </aside>
    </div>
  );
}
