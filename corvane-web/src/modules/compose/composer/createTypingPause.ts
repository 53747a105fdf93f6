/** Reading the body blocks the page, so whatever needs it waits for a pause in typing. */
const typingPauseMs = 700;
/** How long typing without a pause may go unsaved, and how soon the same content is saved again. */
export const longestGapMs = 30_000;

/** Tells when an editor's text may be read. `restart` follows each read. */
export function createTypingPause(getLastEditTime: () => number) {
  let lastReadAt = performance.now();
  return {
    isOver(): boolean {
      const now = performance.now();
      const isTyping = now - getLastEditTime() < typingPauseMs;
      return !isTyping || now - lastReadAt > longestGapMs;
    },
    restart(): void {
      lastReadAt = performance.now();
    },
  };
}
