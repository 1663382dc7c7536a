/*
 * Lets the user set colour, bold, italic and strikethrough of an attribute's name, with a preview.
 * It keeps no copy of the style: each click builds a complete new style from the current one and
 * hands it to onStyleChange, and the result comes back through currentStyles.
 */
import { useState } from 'react';
import type { AttrTextStyle } from '@/model/records/attributes';
import { classNames, FloatingBox, placeBeside } from '@/ui/kit';
import { Swatches } from './Swatches';

/**
 * Black comes first and is also the default; the row treats it as having no colour of its own.
 */
const ATTR_TEXT_COLORS = [
  '#000000',
  '#333333',
  '#666666',
  '#1565c0',
  '#2e7d32',
  '#c62828',
  '#6a1b9a',
  '#e65100',
];

/**
 * Each flag is the key in the style that its button flips, and look shows the effect on the button
 * itself.
 */
const FLAGS = [
  { flag: 'bold', label: 'B', title: '볼드', look: { fontWeight: 700 } },
  { flag: 'italic', label: 'I', title: '이탤릭', look: { fontStyle: 'italic' } },
  { flag: 'strikethrough', label: 'S', title: '취소선', look: { textDecoration: 'line-through' } },
] as const;

/**
 * The place is worked out before the popover exists, so its size is assumed here and not measured.
 * Keep it in line with the real size when the content changes.
 */
const SIZE = { width: 200, height: 180 };

interface AttributeStylePopoverProps {
  opener: Element;
  currentStyles: AttrTextStyle | undefined;
  onClose: () => void;
  /** Gets the whole style after every change. */
  onStyleChange: (style: Required<AttrTextStyle>) => void;
}

/** Colour and cut of one attribute's name. */
export function AttributeStylePopover({
  opener,
  currentStyles,
  onClose,
  onStyleChange,
}: AttributeStylePopoverProps) {
  // The initialiser runs once, so the popover stays where it opened even if the button moves
  // during later renders.
  const [place] = useState(() =>
    placeBeside(opener.getBoundingClientRect(), SIZE, { width: innerWidth, height: innerHeight }),
  );
  const style = { fontColor: '#000000', bold: false, italic: false, strikethrough: false, ...currentStyles };

  return (
    <FloatingBox
      at={place}
      opener={opener}
      keepsFree={opener.closest('.react-flow__node')}
      onClose={onClose}
      className="style-popover"
      label="텍스트 스타일"
      title="텍스트 스타일"
    >
      <h6>폰트 색상</h6>
      <Swatches
        colors={ATTR_TEXT_COLORS}
        current={style.fontColor}
        onChange={(fontColor) => onStyleChange({ ...style, fontColor })}
      />
      <h6>텍스트 스타일</h6>
      <div className="style-flags">
        {FLAGS.map(({ flag, label, title, look }) => (
          <button
            key={flag}
            type="button"
            title={title}
            aria-pressed={style[flag]}
            className={classNames('choice', style[flag] && 'is-current')}
            style={look}
            onClick={() => onStyleChange({ ...style, [flag]: !style[flag] })}
          >
            {label}
          </button>
        ))}
      </div>
      <p
        className="style-preview"
        style={{
          color: style.fontColor,
          fontWeight: style.bold ? 700 : 400,
          fontStyle: style.italic ? 'italic' : 'normal',
          textDecoration: style.strikethrough ? 'line-through' : 'none',
        }}
      >
        미리보기 텍스트
      </p>
    </FloatingBox>
  );
}
