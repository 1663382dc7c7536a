let own: typeof fetch | undefined;

/** The page's own request function: what goes through it is never reported. */
export const pageFetch: typeof fetch = (input, options) => (own ?? fetch)(input, options);

/** Puts another request function in the place of the page's own. Gives back how to undo it. */
export function replaceFetch(wrap: (request: typeof fetch) => typeof fetch): () => void {
  const before = window.fetch;
  // Without its window `fetch` refuses to work.
  own = before.bind(window);
  window.fetch = wrap(own);
  return () => {
    window.fetch = before;
    own = undefined;
  };
}
