const TEXT_FIELDS = 'input, textarea, select, [contenteditable=""], [contenteditable="true"]';

/** Whether the event belongs to a field in which the user writes. */
export const isInTextField = (event: Event): boolean =>
  event.target instanceof Element && event.target.closest(TEXT_FIELDS) !== null;
