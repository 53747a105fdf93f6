/** Rendering the toolbar takes longer than a key, so it follows typing only in its pauses. */
const typingPauseMs = 150;

/** Decides when the toolbar reads the format at the caret: in the next frame, or after typing. */
export function followFormat(update: () => void) {
  let typingTimer: ReturnType<typeof setTimeout> | undefined;
  let frame = 0;

  function schedule() {
    if (typingTimer !== undefined) return;
    frame ||= requestAnimationFrame(() => {
      frame = 0;
      update();
    });
  }

  return {
    schedule,
    /** For a key that changes the text. `onPause` runs before the toolbar is updated. */
    afterTyping(onPause: () => void) {
      clearTimeout(typingTimer);
      typingTimer = setTimeout(() => {
        typingTimer = undefined;
        onPause();
        update();
      }, typingPauseMs);
    },
    /** For a command, which doesn't wait for a pause. */
    afterCommand() {
      clearTimeout(typingTimer);
      typingTimer = undefined;
      schedule();
    },
    dispose() {
      clearTimeout(typingTimer);
      cancelAnimationFrame(frame);
    },
  };
}
