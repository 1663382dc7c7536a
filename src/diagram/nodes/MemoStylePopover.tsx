import { ChevronDown, ChevronUp } from 'lucide-react';
import { useState } from 'react';
import {
  isTransparent,
  MEMO_COLORS,
  MEMO_FONT_SIZES,
  MEMO_FONTS,
  MEMO_PRESETS,
  MEMO_SHAPES,
  type MemoStyle,
  memoRadius,
} from '@/model/notation/memoStyles';
import { Checkbox, CloseButton, classNames } from '@/ui/kit';
import { FloatingBox } from './FloatingBox';
import { placeBelow } from './placeFloating';

interface MemoStylePopoverProps {
  opener: Element;
  currentStyles: MemoStyle;
  onClose: () => void;
  /** Gets what changed: one field, or all of a preset. */
  onStyleChange: (changes: Partial<MemoStyle>) => void;
}

/** The look of a memo: three presets, and every detail for those who want it. */
export function MemoStylePopover({ opener, currentStyles, onClose, onStyleChange }: MemoStylePopoverProps) {
  const [style, setStyle] = useState(currentStyles);
  const [hasDetails, setDetails] = useState(false);
  const place = placeBelow(
    opener.getBoundingClientRect(),
    { width: 280, height: hasDetails ? 450 : 250 },
    { width: innerWidth, height: innerHeight },
  );
  const change = (changes: Partial<MemoStyle>) => {
    setStyle({ ...style, ...changes });
    onStyleChange(changes);
  };

  return (
    <FloatingBox at={place} opener={opener} onClose={onClose} className="memo-popover" label="메모 스타일">
      <header>
        메모 스타일
        <CloseButton onClick={onClose} />
      </header>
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
      {hasDetails && <Details style={style} change={change} />}
    </FloatingBox>
  );
}

interface DetailsProps {
  style: MemoStyle;
  change: (changes: Partial<MemoStyle>) => void;
}

function Details({ style, change }: DetailsProps) {
  const { backgroundColor, fontColor, fontFamily, fontSize, shape, border, showTitle } = style;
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
              background: isTransparent(backgroundColor) ? '#f3f4f6' : backgroundColor,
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
        onChange={(color) => change({ backgroundColor: color })}
      />
      <h6>글자색</h6>
      <Swatches
        colors={MEMO_COLORS.font}
        current={fontColor}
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

interface SwatchesProps {
  colors: string[];
  current: string;
  onChange: (color: string) => void;
}

function Swatches({ colors, current, onChange }: SwatchesProps) {
  return (
    <div className="swatches">
      {colors.map((color) => (
        <button
          key={color}
          type="button"
          title={isTransparent(color) ? '투명' : color}
          className={classNames(
            'swatch',
            current === color && 'is-current',
            isTransparent(color) && 'is-hatched',
          )}
          style={{ backgroundColor: color }}
          onClick={() => onChange(color)}
        />
      ))}
      <input
        type="color"
        className="swatch"
        title="커스텀"
        aria-label="커스텀"
        value={isTransparent(current) ? '#ffffff' : current}
        onChange={(event) => onChange(event.currentTarget.value)}
      />
    </div>
  );
}
