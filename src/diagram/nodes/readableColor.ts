/** A text colour as chosen on white paper; a dark page lightens the dark ones, so that they can be read. */
export const readableColor = (color: string): string =>
  `oklch(from ${color} max(l, var(--least-light, 0)) c h)`;
