// An input method loses or breaks up the word that the user composes when the focus moves or the text changes under it.
// What happens by itself waits for a pause.

/**
 * Longer than between two keys: an input method also drops a letter that comes right after the focus has moved, and
 * sometimes all that follow.
 */
const pauseMs = 300;

let isOpen = false;
let endedAt = Number.NEGATIVE_INFINITY;
let waiting: (() => void)[] = [];

// Tests in Node import this beside the functions they need.
if (typeof window !== 'undefined') {
  const begin = () => {
    isOpen = true;
  };
  const end = () => {
    if (!isOpen) return;
    isOpen = false;
    endedAt = performance.now();
    endPause();
  };
  window.addEventListener('compositionstart', begin, true);
  // A composition whose field is removed ends without telling.
  for (const type of ['compositionend', 'focusout']) window.addEventListener(type, end, true);
}

/** Whether the user is in the middle of a word that an input method composes. */
export const isComposing = () => isOpen;

/** Whether an input method has taken the key. Its first one comes before the composition. */
export const isComposingKey = (event: KeyboardEvent) => event.isComposing || event.keyCode === 229;

/**
 * Calls back once the user of an input method pauses, in the order of the calls. Never at once: the first keys can have
 * waited until a busy page was able to take them. They come before this task, and the next frame after it.
 */
export function whenComposed(callback: () => void): void {
  waiting.push(callback);
  void scheduler.postTask(endPause, { priority: 'user-blocking' });
}

/** Also for a key that the user has typed without an input method: what waits for one goes on before the next key. */
export function endPause(): void {
  if (isOpen || waiting.length === 0) return;
  const restMs = endedAt + pauseMs - performance.now();
  if (restMs > 0) {
    setTimeout(endPause, restMs);
    return;
  }
  const callbacks = waiting;
  waiting = [];
  for (const callback of callbacks) callback();
}
