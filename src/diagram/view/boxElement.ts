/** A box of the diagram on the page; out of view it has none. */
export const boxElement = (id: string): HTMLElement | null =>
  document.querySelector(`.diagram-canvas .react-flow__node[data-id="${CSS.escape(id)}"]`);
