/*
 * Completes the stored data of a memo into the style it is drawn with, and lists the presets,
 * shapes, colours, fonts and sizes on offer. `memoStyleOf` takes each gap from `DEFAULT_MEMO`; the
 * finished style tells `isFrame` whether the memo belongs behind other boxes, and its `shape`
 * gives `memoRadius` the corners. These functions keep no state and leave their input unchanged.
 */
import { DEFAULT_MEMO, type MemoNodeData } from '@/model/records/nodes';

export type MemoStyle = Pick<
  MemoNodeData,
  'preset' | 'backgroundColor' | 'fontColor' | 'fontSize' | 'fontFamily' | 'shape' | 'showTitle' | 'border'
>;

const ARIAL = 'Arial, sans-serif';

/**
 * An entry holds all of a style but `preset`, which is the entry's own key; `name` is a label and
 * no part of `MemoStyle`. The key `area` matters beyond this table, since `isFrame` compares with
 * it.
 */
export const MEMO_PRESETS: Record<string, Omit<MemoStyle, 'preset'> & { name: string }> = {
  memo: {
    name: '메모',
    backgroundColor: '#ffffd8',
    fontColor: '#333333',
    fontSize: 12,
    fontFamily: ARIAL,
    shape: 'memo',
    showTitle: false,
    border: '1px solid #ccc',
  },
  title: {
    name: '제목',
    backgroundColor: 'transparent',
    fontColor: '#1565c0',
    fontSize: 24,
    fontFamily: ARIAL,
    shape: 'rectangle',
    showTitle: false,
    border: 'none',
  },
  area: {
    name: '영역',
    backgroundColor: 'transparent',
    fontColor: '#666666',
    fontSize: 12,
    fontFamily: ARIAL,
    shape: 'rectangle',
    showTitle: false,
    border: '1px dashed #aaa',
  },
};

export const MEMO_SHAPES = new Map([
  ['memo', { name: '메모', radius: '5px' }],
  ['rectangle', { name: '사각형', radius: '0px' }],
  ['rounded', { name: '둥근 사각형', radius: '15px' }],
  ['circle', { name: '원형', radius: '50%' }],
]);

export const MEMO_COLORS = {
  background: ['#ffffd8', '#ffffff', '#e8f5e9', '#e3f2fd', '#fce4ec', '#f3e5f5', 'transparent'],
  font: ['#333333', '#000000', '#1565c0', '#2e7d32', '#c62828', '#6a1b9a'],
};

/**
 * `value` is a complete CSS font list with a generic family at its end, so text still shows where
 * the named font isn't installed.
 */
export const MEMO_FONTS = [
  { value: ARIAL, label: 'Arial' },
  { value: "'Noto Sans KR', sans-serif", label: '노토 산스' },
  { value: "'Malgun Gothic', sans-serif", label: '맑은 고딕' },
  { value: 'Georgia, serif', label: 'Georgia' },
  { value: "'Courier New', monospace", label: 'Courier' },
  { value: "'Times New Roman', serif", label: 'Times' },
];

export const MEMO_FONT_SIZES = [10, 12, 14, 16, 20, 24, 32];

/**
 * An empty colour counts as transparent. `memoStyleOf` lets '' pass, as it replaces only null and
 * undefined there, so a memo with '' as its background ends up as a frame.
 */
export const isTransparent = (color: string): boolean => !color || color === 'transparent';

/** Whether a memo frames other boxes: it lies behind them, or nobody could see or click them. */
export const isFrame = ({ preset, backgroundColor }: MemoStyle): boolean =>
  preset === 'area' || isTransparent(backgroundColor);

/**
 * An unknown shape gets the corners of `memo`, 5px.
 */
export const memoRadius = (shape: string): string => MEMO_SHAPES.get(shape)?.radius ?? '5px';

/** How a memo is drawn: its own style, completed. No background is a choice, too. */
export const memoStyleOf = (data: Partial<MemoNodeData>): MemoStyle => ({
  preset: data.preset || DEFAULT_MEMO.preset,
  backgroundColor: data.backgroundColor ?? DEFAULT_MEMO.backgroundColor,
  fontColor: data.fontColor || DEFAULT_MEMO.fontColor,
  fontSize: data.fontSize || DEFAULT_MEMO.fontSize,
  fontFamily: data.fontFamily || DEFAULT_MEMO.fontFamily,
  shape: data.shape || DEFAULT_MEMO.shape,
  showTitle: data.showTitle ?? DEFAULT_MEMO.showTitle,
  border: data.border || DEFAULT_MEMO.border,
});
