import { isInTextField, isPageCovered } from '@/ui/kit';

const OTHER_SURFACES =
  '[role="dialog"], [role="alertdialog"], [role="menu"], [role="listbox"], [data-floating-panel]';

const isInside = (event: Event, selector: string): boolean =>
  event.target instanceof Element && event.target.closest(selector) !== null;

/** Keys pressed in a text field, a dialog or a menu are not for the boxes behind it. */
export const isTypedElsewhere = (event: Event): boolean =>
  isPageCovered() || isInTextField(event) || isInside(event, OTHER_SURFACES);

/** Whether the key was pressed in a window beside the diagram that writes into models, outside its text fields. */
export const isBesideDiagram = (event: Event): boolean =>
  !isPageCovered() && !isInTextField(event) && isInside(event, '[data-writes-models], .floating-box');

/**
 * Whether the focus is on the diagram, or nowhere, or on a button that leaves these keys to it; other places may have
 * arrows and deleting of their own.
 */
export const isOnDiagram = (event: Event): boolean =>
  event.target === document.body || isInside(event, '.diagram-canvas, [data-leaves-keys]');
