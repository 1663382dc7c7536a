import type { CSSProperties } from 'react';

/** The name in pieces: what stands in parentheses, and what stands around it. */
export const splitAtParentheses = (name: string): string[] =>
  name.split(/(\([^)]*\))/).filter((piece) => piece !== '');

/** A name whose parenthesised parts are small and grey. */
export function NameText({ name, style }: { name: string; style?: CSSProperties }) {
  return (
    <span className="name-text" style={style}>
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
