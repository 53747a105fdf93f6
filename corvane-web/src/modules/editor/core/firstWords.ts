import type { TypedText } from '#web/service/bodyEditor/index.ts';

/** More than a user writes before the rest of the page has loaded. */
const maxWords = 200;

/**
 * Remembers where the user completes words. It ends with the first call of `take`, and with the first
 * composition, since what an input method writes isn't to be corrected.
 */
export function trackFirstWords(root: HTMLElement, editorSignal: AbortSignal) {
  const tracking = new AbortController();
  const signal = AbortSignal.any([editorSignal, tracking.signal]);
  let words: TypedText[] = [];

  function take(): TypedText[] {
    tracking.abort();
    const taken = words;
    words = [];
    return taken;
  }

  function handleInput(event: Event) {
    const isTyped = event instanceof InputEvent && event.inputType === 'insertText';
    const inputText = isTyped ? event.data : undefined;
    if (!inputText || /[\p{L}\p{N}]$/u.test(inputText)) return;
    const selection = root.ownerDocument.getSelection();
    const textNode = selection?.anchorNode;
    if (!(textNode instanceof Text)) return;
    const inputEndOffset = selection?.anchorOffset ?? 0;
    const inputStartOffset = inputEndOffset - inputText.length;
    words.push({ textNode, inputStartOffset, inputEndOffset, inputText });
    if (words.length === maxWords) tracking.abort();
  }

  root.addEventListener('input', handleInput, { signal });
  root.addEventListener('compositionstart', take, { signal });
  return { take };
}
