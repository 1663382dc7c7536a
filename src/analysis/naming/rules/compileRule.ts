import { RE2JS } from 're2js';
import { logWarn } from '@/core/support/logging';

const compiled = new Map<string, RE2JS | undefined>();

/**
 * The expression of a rule; nothing when it can't be read. A language model wrote it, so it must never take long:
 * this dialect knows no looking ahead and no back references, and checks each name in one go.
 */
export function compileRule(regex: string): RE2JS | undefined {
  if (!compiled.has(regex)) {
    try {
      // 한글 is often written as \uAC00-\uD7A3, which this dialect writes in another way.
      compiled.set(regex, RE2JS.compile(RE2JS.translateRegExp(regex)));
    } catch {
      logWarn('Invalid regex:', regex);
      compiled.set(regex, undefined);
    }
  }
  return compiled.get(regex);
}
