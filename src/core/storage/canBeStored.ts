import type { ModelRecord } from '@/model/records/model';
import { modelText } from './modelText';

/** The browser's limit for one record, less some room for the model to grow. */
const MOST_BYTES = 120_000_000;
/** A model has ten levels or so. Undo steps and files fail to be written at some thousands. */
const MOST_LEVELS = 500;

const [QUOTE, ESCAPE] = [0x22, 0x5c];
const [OPENING, CLOSING] = [new Set([0x5b, 0x7b]), new Set([0x5d, 0x7d])];

/** Whether this machine can keep the model. One that it can't would be lost with the next start. */
export function canBeStored(model: ModelRecord): boolean {
  const text = modelText(model);
  let isInText = false;
  let level = 0;
  let isWide = false;
  for (let i = 0; i < text.length; i++) {
    const code = text.charCodeAt(i);
    if (code > 0xff) isWide = true;
    if (isInText && code === ESCAPE) i++;
    else if (code === QUOTE) isInText = !isInText;
    else if (isInText) continue;
    else if (OPENING.has(code)) level++;
    else if (CLOSING.has(code)) level--;
    if (level > MOST_LEVELS) return false;
  }
  // Text with Korean in it takes two bytes a letter.
  return text.length * (isWide ? 2 : 1) <= MOST_BYTES;
}
