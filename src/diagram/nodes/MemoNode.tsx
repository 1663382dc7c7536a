import type { Node, NodeProps } from '@xyflow/react';
import { Grip, Palette, Trash2 } from 'lucide-react';
import {
  type CSSProperties,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { useEvent } from '@/core/bus/useEvent';
import { deleteNodes, updateMemo } from '@/editing/entities';
import { sizeOfMemo } from '@/model/layout/boxSize';
import { isFrame, isTransparent, memoRadius, memoStyleOf } from '@/model/notation/memoStyles';
import { randomId } from '@/model/records/ids';
import type { MemoNodeData } from '@/model/records/nodes';
import { classNames, DangerQuestion } from '@/ui/kit';
import { focusBox } from './focusBox';
import { MemoStylePopover } from './MemoStylePopover';
import { readableColor } from './readableColor';
import { useResize } from './useResize';
import './memo.css';

const NOTHING_TYPED: { title?: string; content?: string } = {};
const PAUSE_MS = 1000;
const LEAST = { width: 100, height: 50 };

const stop = (event: SyntheticEvent) => event.stopPropagation();
/** Keys and the clipboard mean the text here, not the diagram. */
const ownKeys = { onKeyDown: stop, onPaste: stop, onCopy: stop, onCut: stop };

type MemoNodeProps = Pick<NodeProps<Node<MemoNodeData>>, 'id' | 'data' | 'selected'>;

/** A note on the diagram. */
export function MemoNode({ id, data, selected }: MemoNodeProps) {
  const style = memoStyleOf(data);
  const [typed, setTyped] = useState(NOTHING_TYPED);
  const [styleButton, setStyleButton] = useState<Element>();
  const [isAsking, setAsking] = useState(false);
  /** The undo step that changes join, as long as the focus stays in the text or in the window of styles. */
  const visit = useRef('');
  const isCircle = style.shape === 'circle';
  const title = typed.title ?? data.title ?? '';
  const content = typed.content ?? data.content ?? '';
  const onPage = readableColor(style.fontColor);
  const color = isTransparent(style.backgroundColor) ? onPage : style.fontColor;
  const font = { fontFamily: style.fontFamily, fontSize: style.fontSize };

  const isWritten = title === (data.title ?? '') && content === (data.content ?? '');
  const commit = () => {
    if (isWritten) return;
    updateMemo(id, typed.title === undefined ? { content } : { title, content }, visit.current);
  };
  const leave = () => {
    commit();
    setTyped(NOTHING_TYPED);
  };
  // Not before the model has the text: the old one, shown for a moment, would take the caret and the syllable away.
  if (isWritten && typed !== NOTHING_TYPED) setTyped(NOTHING_TYPED);
  useEvent('FLOW-SAVE', (request) => {
    commit();
    // A copy of the model has a memo with the same id, to which the question must not pass.
    if (request?.isLeaving) setAsking(false);
  });
  const commitLatest = useEffectEvent(commit);
  // Long texts are written now and then, so that no more than a moment's work can be lost.
  // biome-ignore lint/correctness/useExhaustiveDependencies: every new text starts the wait anew
  useEffect(() => {
    const timer = setTimeout(() => commitLatest(), PAUSE_MS);
    return () => clearTimeout(timer);
  }, [typed]);
  useEffect(() => () => commitLatest(), []);
  const resize = useResize(id, sizeOfMemo(data), LEAST, (size) => updateMemo(id, { ...size }));

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press only tells the side panel
    <div
      className="memo"
      onMouseDown={() => focusBox('memo', id)}
      onFocus={() => {
        visit.current = randomId(10);
      }}
    >
      {style.showTitle && (
        <input
          className="memo-title nodrag"
          aria-label="메모 제목"
          placeholder="제목"
          style={{ ...font, color: onPage }}
          value={title}
          spellCheck={false}
          onChange={(event) => setTyped({ ...typed, title: event.currentTarget.value })}
          onBlur={leave}
          {...ownKeys}
        />
      )}
      <div
        className={classNames(
          'memo-box',
          isCircle && 'is-round',
          isFrame(style) && 'is-frame',
          selected && 'is-selected',
        )}
        style={
          {
            // Only a colour: a background could be an address to ask for.
            '--memo-color': CSS.supports('color', style.backgroundColor) ? style.backgroundColor : undefined,
            border: style.border,
            borderRadius: memoRadius(style.shape),
          } as CSSProperties
        }
      >
        <MemoText
          content={content}
          style={{ ...font, color }}
          fade={style.backgroundColor}
          placeholder={style.preset === 'memo' ? '메모를 입력하세요...' : undefined}
          onType={(text) => setTyped({ ...typed, content: text })}
          onLeave={leave}
        />
      </div>
      <div className="memo-tools nodrag">
        <button
          type="button"
          title="스타일 설정"
          onClick={({ currentTarget }) => setStyleButton(styleButton ? undefined : currentTarget)}
        >
          <Palette size={14} />
        </button>
        <button type="button" title="메모 삭제" onClick={() => setAsking(true)}>
          <Trash2 size={14} />
        </button>
      </div>
      <span className="memo-grip" title="드래그하여 이동">
        <Grip size={14} />
      </span>
      {!isCircle && (
        // biome-ignore lint/a11y/noStaticElementInteractions: a corner to pull with the mouse
        <span className="memo-corner nodrag" onMouseDown={resize} />
      )}
      {styleButton && (
        <MemoStylePopover
          opener={styleButton}
          currentStyles={style}
          onClose={() => setStyleButton(undefined)}
          onStyleChange={(changes) => updateMemo(id, changes, visit.current)}
        />
      )}
      <DangerQuestion
        isOpen={isAsking}
        title="메모 삭제 확인"
        message="해당 메모를 삭제하시겠습니까?"
        onClose={() => setAsking(false)}
        onConfirm={() => deleteNodes([id])}
      />
    </div>
  );
}

interface MemoTextProps {
  content: string;
  style: CSSProperties;
  fade: string;
  placeholder?: string;
  onType: (text: string) => void;
  onLeave: () => void;
}

/** The text of a memo; shades at its edges tell that there is more of it. */
function MemoText({ content, style, fade, placeholder, onType, onLeave }: MemoTextProps) {
  const box = useRef<HTMLTextAreaElement>(null);
  const [more, setMore] = useState({ above: false, below: false });
  const look = () => {
    if (!box.current) return;
    const { scrollTop, clientHeight, scrollHeight } = box.current;
    const above = scrollTop > 0;
    const below = scrollTop + clientHeight < scrollHeight - 1;
    setMore((now) => (now.above === above && now.below === below ? now : { above, below }));
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text or size may show more or less of it
  useLayoutEffect(look, [content, style.fontSize]);
  const shade = /^#[0-9a-f]{6}$/i.test(fade) ? `${fade}e6` : undefined;

  return (
    <>
      <textarea
        ref={box}
        className={classNames('memo-text nodrag', (more.above || more.below) && 'nowheel')}
        aria-label="메모"
        style={style}
        value={content}
        placeholder={placeholder}
        spellCheck={false}
        onChange={(event) => onType(event.currentTarget.value)}
        onBlur={onLeave}
        onScroll={look}
        {...ownKeys}
      />
      {shade && more.above && (
        <span
          className="memo-shade is-above"
          style={{ background: `linear-gradient(${shade}, transparent)` }}
        />
      )}
      {shade && more.below && (
        <span
          className="memo-shade is-below"
          style={{ background: `linear-gradient(transparent, ${shade})` }}
        />
      )}
    </>
  );
}
