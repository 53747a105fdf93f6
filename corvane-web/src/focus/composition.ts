// An input method loses or breaks up the word that the user composes when the focus moves or the text changes under it.
// What happens by itself waits for the word.

/** In Korean and Japanese, the key that ends a word can begin the next one, which comes a moment later. */
const nextWordMs = 30;

let isOpen = false;
let endedAt = Number.NEGATIVE_INFINITY;

// Tests in Node import this beside the functions they need.
if (typeof window !== 'undefined') {
  const begin = () => {
    isOpen = true;
  };
  const end = () => {
    if (isOpen) endedAt = performance.now();
    isOpen = false;
  };
  window.addEventListener('compositionstart', begin, true);
  // A composition that is cancelled by leaving the field can end without telling.
  for (const type of ['compositionend', 'focusout']) window.addEventListener(type, end, true);
}

/** Whether the user is in the middle of a word that an input method composes. */
export const isComposing = () => isOpen || performance.now() - endedAt < nextWordMs;

/** Whether an input method has taken the key. Its first one comes before the composition. */
export const isComposingKey = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229;

let waiting: (() => void)[] = [];

function goOn(): void {
  if (isComposing()) {
    setTimeout(goOn, nextWordMs);
    return;
  }
  const callbacks = waiting;
  waiting = [];
  for (const callback of callbacks) callback();
}

/**
 * Calls back between two words, in the order of the calls. Never at once: the first keys can have waited until a busy
 * page was able to take them.
 */
export function whenComposed(callback: () => void): void {
  waiting.push(callback);
  if (waiting.length === 1) setTimeout(goOn);
}
