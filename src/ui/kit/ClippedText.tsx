/** The text, or its beginning and "..." when it has more than `maxTextCount` characters. */
export function ClippedText({ text, maxTextCount }: { text: string; maxTextCount: number }) {
  if (text.length <= maxTextCount) return text;
  return <span title={text}>{text.slice(0, Math.max(0, maxTextCount - 3))}...</span>;
}
