/*
 * Lets the user restyle a memo from a floating window with preset buttons, a title checkbox and a
 * section of details that can be unfolded. The controls all go through one change function, which
 * updates a local copy of the style for display and reports the same partial change to the parent.
 * The details section works on that copy too.
 */
import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import { isTransparent, MEMO_PRESETS, type MemoStyle } from '@/model/notation/memoStyles';
import { Checkbox, classNames, FloatingBox, placeBelow } from '@/ui/kit';
import { MemoStyleDetails } from './MemoStyleDetails';

interface MemoStylePopoverProps {
  opener: Element;
  currentStyles: MemoStyle;
  onClose: () => void;
  /** Gets what changed: one field, or all of a preset. */
  onStyleChange: (changes: Partial<MemoStyle>) => void;
}

/** The look of a memo: three presets, and every detail for those who want it. */
export function MemoStylePopover({ opener, currentStyles, onClose, onStyleChange }: MemoStylePopoverProps) {
  // The prop only seeds this state when the popover mounts; later changes to currentStyles don't
  // reach an open popover. MemoNode mounts it anew for each opening, which picks up the memo's
  // present style.
  const [style, setStyle] = useState(currentStyles);
  const [hasDetails, setDetails] = useState(false);
  // Worked out at each render, so unfolding the details, which raises the assumed height from 250
  // to 450, can move the window.
  const place = placeBelow(
    opener.getBoundingClientRect(),
    { width: 280, height: hasDetails ? 450 : 250 },
    { width: innerWidth, height: innerHeight },
  );
  // Merges over the local copy but passes on only the changes. Picking a font size therefore
  // leaves the preset key as it was, and that preset stays marked; picking a preset replaces its
  // fields and the key together.
  const change = (changes: Partial<MemoStyle>) => {
    setStyle({ ...style, ...changes });
    onStyleChange(changes);
  };

  return (
    <FloatingBox
      at={place}
      opener={opener}
      keepsFree={opener.closest('.react-flow__node')}
      onClose={onClose}
      className="memo-popover"
      label="메모 스타일"
      title="메모 스타일"
    >
      <div className="memo-presets">
        {Object.entries(MEMO_PRESETS).map(([key, { name, ...preset }]) => (
          <button
            key={key}
            type="button"
            className={classNames('choice', style.preset === key && 'is-current')}
            onClick={() => change({ ...preset, preset: key })}
          >
            <span
              className={classNames('memo-sample', isTransparent(preset.backgroundColor) && 'is-hatched')}
              style={{
                backgroundColor: preset.backgroundColor,
                border: preset.border,
                borderRadius: preset.shape === 'memo' ? 2 : 0,
                color: preset.fontColor,
                fontSize: key === 'title' ? 9 : 7,
                fontWeight: key === 'title' ? 700 : 400,
              }}
            >
              {key === 'title' ? 'A' : 'abc'}
            </span>
            {name}
          </button>
        ))}
      </div>
      <Checkbox
        className="memo-check"
        checked={style.showTitle}
        onChange={(showTitle) => change({ showTitle })}
      >
        제목 표시
      </Checkbox>
      <button
        type="button"
        className="memo-more"
        aria-expanded={hasDetails}
        onClick={() => setDetails(!hasDetails)}
      >
        상세 설정
        {hasDetails ? <ChevronUp size={14} /> : <ChevronDown size={14} />}
      </button>
      {hasDetails && <MemoStyleDetails style={style} change={change} />}
    </FloatingBox>
  );
}
