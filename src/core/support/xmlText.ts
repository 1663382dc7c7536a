// biome-ignore lint/suspicious/noControlCharactersInRegex: these are the ones to remove
const FORBIDDEN = /[\u0000-\u0008\u000B\u000C\u000E-\u001F\uFFFE\uFFFF]|\p{Cs}/gu;

/** `text` without the characters that XML, and so a workbook or a picture, can't hold. */
export const xmlText = (text: string): string => text.replace(FORBIDDEN, '');
