import { type CompositionEvent, type KeyboardEvent, useRef } from 'react';

const WAITING_KEYS = ['Enter', 'NumpadEnter', 'Tab', 'ArrowUp', 'ArrowDown'];
/** Within this time after a syllable was completed its key may arrive a second time. */
const ECHO_MS = 50;

/** The key that was carried out last; its echo may arrive at the field that it opened. */
let handled = { code: '', at: 0 };

/** Whether a key is that echo, which means nothing any more. */
export function isEcho({ code, timeStamp }: { code: string; timeStamp: number }): boolean {
  if (code !== handled.code || timeStamp - handled.at >= ECHO_MS) return false;
  handled.code = '';
  return true;
}

/**
 * A key that ends a Korean syllable arrives while the syllable is still open. Then some systems send it once
 * more and others don't: either way `act` runs once, when the text is whole.
 */
export function useFieldKeys<Field extends HTMLElement = HTMLInputElement>(
  act: (key: string, event?: KeyboardEvent<Field>) => void,
) {
  const waiting = useRef('');
  /** The newest `act`: the field is drawn with its whole text only after the key that ended the syllable. */
  const latest = useRef(act);
  latest.current = act;

  const finish = (text: string) => {
    // Enter also picks a sign or a Chinese character from a list. That is all it should do then.
    if (/[^가-힣ㄱ-ㅣ]/.test(text)) return;
    setTimeout(() => {
      const code = waiting.current;
      if (!code) return;
      waiting.current = '';
      handled = { code, at: performance.now() };
      latest.current(code === 'NumpadEnter' ? 'Enter' : code);
    });
  };

  return {
    onKeyDown(event: KeyboardEvent<Field>) {
      const { code, ctrlKey, metaKey, shiftKey } = event;
      if (event.nativeEvent.isComposing || event.keyCode === 229) {
        const isPlain = !ctrlKey && !metaKey && !shiftKey;
        waiting.current = isPlain && WAITING_KEYS.includes(code) ? code : '';
        if (code === 'Tab') event.preventDefault();
        return;
      }
      waiting.current = '';
      if (isEcho(event)) {
        event.preventDefault();
        return;
      }
      act(event.key, event);
    },
    onCompositionEnd({ data, currentTarget }: CompositionEvent<Field>) {
      if (!waiting.current) return;
      // Linux takes the open syllable away and types it anew a moment later: only then is the text whole.
      if (data) finish(data);
      else currentTarget.addEventListener('input', (event) => finish(textIn(event)), { once: true });
    },
  };
}

const textIn = (event: Event): string => (event instanceof InputEvent && event.data) || '';
