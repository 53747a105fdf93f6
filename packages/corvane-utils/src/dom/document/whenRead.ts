/** To notice a text, and to end the sentence that one is in the middle of. */
const noticingMs = 5000;
const readingMsPerCharacter = 70;

const signsOfUser = ['pointermove', 'pointerdown', 'wheel', 'keydown'];

/**
 * Calls `onRead` once the user has had the time to read an element's text. That time begins with their
 * first move or press in this window, and anew after they were in another program, or on the element
 * itself. Returns a function that stops waiting.
 */
export function whenRead(element: HTMLElement, onRead: () => void): () => void {
  const listening = new AbortController();
  const { signal } = listening;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function pause(): void {
    clearTimeout(timer);
    timer = undefined;
  }
  function dispose(): void {
    pause();
    listening.abort();
  }
  function start(): void {
    const isHeld = element.matches(':is(:hover, :focus-within)');
    if (timer !== undefined || isHeld || !document.hasFocus()) return;
    timer = setTimeout(
      () => {
        dispose();
        onRead();
      },
      noticingMs + element.textContent.length * readingMsPerCharacter,
    );
  }

  for (const type of signsOfUser) {
    window.addEventListener(type, start, { capture: true, passive: true, signal });
  }
  for (const type of ['pointerenter', 'focusin']) element.addEventListener(type, pause, { signal });
  // The window also loses the focus to its own frames.
  window.addEventListener('blur', () => document.hasFocus() || pause(), { signal });
  return dispose;
}
