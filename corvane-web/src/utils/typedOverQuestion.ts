import { typeKey } from './typeKey.ts';
import { isTextField, watchUser } from './userInput.ts';

/** What was typed over the question that has just been answered. */
let typed: { text: string; isAwaited: () => boolean } | undefined;

/**
 * Call this before a question without a text field whose answer opens a page to write in. A user who
 * doesn't expect the question types on, and means the page. Returns what to call after the answer.
 */
export function keepTypedOverQuestion(): (isAnswered: boolean) => void {
  let text = '';
  /** A Space can also choose an option. Before a word, it parts that from the text in the page. */
  let space = '';
  const listeners = new AbortController();
  function keepKey(event: KeyboardEvent) {
    const { key, target } = event;
    // From then on, the user answers by keys.
    if (key === 'Tab' || key === 'Escape') return listeners.abort();
    if (key === 'Enter' || isTextField(target)) return;
    if (!text && [' ', 'Backspace'].includes(key)) {
      space = key === ' ' ? key : '';
      return;
    }
    const next = typeKey(text, event);
    if (next === undefined) return;
    text = next;
    event.preventDefault();
    event.stopImmediatePropagation();
  }
  window.addEventListener('keydown', keepKey, { capture: true, signal: listeners.signal });
  return (isAnswered) => {
    listeners.abort();
    typed = isAnswered ? { text: text && space + text, isAwaited: watchUser() } : undefined;
  };
}

/** For the page that opens: returns what was typed over the question before it. */
export function takeTypedOverQuestion(): string {
  const text = typed?.isAwaited() ? typed.text : '';
  typed = undefined;
  return text;
}
