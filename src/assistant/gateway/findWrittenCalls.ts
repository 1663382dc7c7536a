export interface WrittenCall {
  /** Where the call begins in the text, and where the text goes on. */
  start: number;
  end: number;
  name: string;
  /** JSON, or what the language model took for it. */
  input: string;
}

/** Tried in turn until one finds calls. The markers alone are no call: they may be names in a data model. */
const FORMS = [
  /TOOL_START\s+([A-Za-z_]+)\s+(?:([\s\S]*?)\s+)?TOOL_END/g,
  /\n?([A-Za-z_]+)[^\S\n]*\n\s*(\{[\s\S]*?\})\s*TOOL_END/g,
  /^([A-Za-z_]+)[^\S\n]*\n([\s\S]*?)\nTOOL_END/gm,
];

/** The tool calls that a language model wrote into its text instead of asking properly. */
export function findWrittenCalls(text: string): WrittenCall[] {
  if (!text.includes('TOOL_END')) return [];
  for (const form of FORMS) {
    const calls = [...text.matchAll(form)];
    if (calls.length === 0) continue;
    return calls.map(({ index, 0: { length }, 1: name, 2: input = '' }) => ({
      start: index,
      end: index + length,
      name,
      input: input.trim(),
    }));
  }
  return [];
}
