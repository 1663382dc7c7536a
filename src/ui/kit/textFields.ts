/** Boxes to tick are inputs too, and so are closed lists to choose from, but nobody writes in them. */
const NOT_WRITTEN = '[type="checkbox"], [type="radio"], [inputmode="none"][aria-expanded="false"]';
const TEXT_FIELDS = `input:not(${NOT_WRITTEN}), textarea, select, [contenteditable=""], [contenteditable="true"]`;

/** Whether the event belongs to a field in which the user writes. */
export const isInTextField = (event: Event): boolean =>
  event.target instanceof Element && event.target.closest(TEXT_FIELDS) !== null;
