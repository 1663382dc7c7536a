/**
 * Holds the fixed words that the kit's controls take as options, with types drawn from them where
 * needed. The size type comes from the values listed here, so a new size does not compile until
 * the table of heights has an entry for it.
 */
export const CONTROL_SIZES = { XS: 'xs', SM: 'sm', MD: 'md', LG: 'lg' } as const;
/**
 * Looking up all keys at once turns the values into the union 'xs' | 'sm' | 'md' | 'lg'.
 */
export type ControlSize = (typeof CONTROL_SIZES)[keyof typeof CONTROL_SIZES];

/** Heights of one-line controls, in quarters of a rem: the number behind the class "h-". */
export const CONTROL_HEIGHTS: Record<ControlSize, number> = { xs: 7, sm: 9, md: 11, lg: 14 };

export const FORM_LAYOUTS = { HORIZONTAL: 'horizontal', VERTICAL: 'vertical', INLINE: 'inline' } as const;

export const SIDES = { TOP: 'top', RIGHT: 'right', BOTTOM: 'bottom', LEFT: 'left' } as const;

export const STEP_STATUSES = {
  COMPLETE: 'complete',
  PENDING: 'pending',
  IN_PROGRESS: 'in-progress',
  ERROR: 'error',
} as const;

/**
 * Top and bottom values have two parts, middle ones three, which matters to code that splits them
 * at the hyphen.
 */
export const PLACEMENT = {
  TOP_START: 'top-start',
  TOP_CENTER: 'top-center',
  TOP_END: 'top-end',
  BOTTOM_START: 'bottom-start',
  BOTTOM_CENTER: 'bottom-center',
  BOTTOM_END: 'bottom-end',
  MIDDLE_START_TOP: 'middle-start-top',
  MIDDLE_START_BOTTOM: 'middle-start-bottom',
  MIDDLE_END_TOP: 'middle-end-top',
  MIDDLE_END_BOTTOM: 'middle-end-bottom',
} as const;

export const MENU_ITEM_TYPES = {
  DEFAULT: 'default',
  HEADER: 'header',
  DIVIDER: 'divider',
  CUSTOM: 'custom',
} as const;
