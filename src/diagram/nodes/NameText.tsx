import type { CSSProperties, MouseEvent } from 'react';

/** The name in pieces: what stands in parentheses, and what stands around it. */
export const splitAtParentheses = (name: string): string[] =>
  name.split(/(\([^)]*\))/).filter((piece) => piece !== '');

/** A name that doesn't fit into its box is told in full to whoever points at it. */
const tellWhole = ({ currentTarget: text }: MouseEvent<HTMLElement>) => {
  text.title = text.scrollWidth > text.clientWidth ? (text.textContent ?? '') : '';
};

/** A name whose parenthesised parts are small and grey. */
export function NameText({ name, style }: { name: string; style?: CSSProperties }) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a hint for the mouse only
    <span className="name-text" style={style} onMouseEnter={tellWhole}>
      {splitAtParentheses(name).map((piece, i) =>
        piece.startsWith('(') && piece.endsWith(')') ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: the pieces of one name have no other identity
          <small key={i}>{piece}</small>
        ) : (
          piece
        ),
      )}
    </span>
  );
}
