/*
 * Shows the detailed controls for a memo's shape, colours, font and size, with a preview at the
 * bottom. It keeps no state: each control calls change with a single field, and the marks and the
 * preview move when the parent passes the merged style back down.
 */
import {
  isTransparent,
  MEMO_COLORS,
  MEMO_FONT_SIZES,
  MEMO_FONTS,
  MEMO_SHAPES,
  type MemoStyle,
  memoRadius,
} from '@/model/notation/memoStyles';
import { classNames } from '@/ui/kit';
import { Swatches } from './Swatches';

interface MemoStyleDetailsProps {
  style: MemoStyle;
  /**
   * Takes only the changed fields, so the receiver has to merge them into the whole style.
   */
  change: (changes: Partial<MemoStyle>) => void;
}

/** Every part of a memo's look, and how it comes out. */
export function MemoStyleDetails({ style, change }: MemoStyleDetailsProps) {
  const { backgroundColor, fontColor, fontFamily, fontSize, shape, border, showTitle } = style;
  // Two values are adapted to the small space. A shape whose radius is 50% gets 15 on its button,
  // since a percentage would turn a wide button into an ellipse. The preview caps the font size at
  // 14, so a size of 24 is previewed as 14 although 24 stays selected. A transparent background
  // becomes light grey on the shape buttons, while the preview shows hatching, and an empty border
  // is previewed as a thin grey line.
  return (
    <>
      <h6>모양</h6>
      <div className="memo-shapes">
        {[...MEMO_SHAPES].map(([key, { name, radius }]) => (
          <button
            key={key}
            type="button"
            title={name}
            className={classNames('choice', shape === key && 'is-current')}
            style={{
              borderRadius: radius === '50%' ? 15 : radius,
              backgroundColor: isTransparent(backgroundColor) ? '#f3f4f6' : backgroundColor,
              color: '#333333',
            }}
            onClick={() => change({ shape: key })}
          >
            {name}
          </button>
        ))}
      </div>
      <h6>배경색</h6>
      <Swatches
        colors={MEMO_COLORS.background}
        current={backgroundColor}
        hasCustom
        onChange={(color) => change({ backgroundColor: color })}
      />
      <h6>글자색</h6>
      <Swatches
        colors={MEMO_COLORS.font}
        current={fontColor}
        hasCustom
        onChange={(color) => change({ fontColor: color })}
      />
      <h6>폰트</h6>
      <select
        className="memo-font"
        aria-label="폰트"
        value={fontFamily}
        onChange={(event) => change({ fontFamily: event.currentTarget.value })}
      >
        {MEMO_FONTS.map(({ value, label }) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
      <h6>크기</h6>
      <div className="memo-sizes">
        {MEMO_FONT_SIZES.map((size) => (
          <button
            key={size}
            type="button"
            className={classNames('choice', fontSize === size && 'is-current')}
            onClick={() => change({ fontSize: size })}
          >
            {size}
          </button>
        ))}
      </div>
      <h6>미리보기</h6>
      <div
        className={classNames('memo-preview', isTransparent(backgroundColor) && 'is-hatched')}
        style={{
          backgroundColor,
          borderRadius: memoRadius(shape),
          border: border || '1px solid #ccc',
          fontFamily,
          color: fontColor,
          fontSize: Math.min(fontSize, 14),
        }}
      >
        {showTitle && <strong>제목</strong>}
        미리보기 텍스트
      </div>
    </>
  );
}
