import { refuseFirstClicks } from 'corvane-component';
import { type RefObject, useLayoutEffect } from 'react';
import { isJustAskedFor } from '#web/utils/userInput.ts';
import { hasOpenDialog } from './useProtectsCovered.ts';

const pauseMs = 1000;
/** After this time, an impatient user presses the same button again. */
const promptMs = 150;

/** The buttons ignore Enter and Space until nobody has typed for a second. Returns how to end that early. */
function refuseTypedKeys(dialog: HTMLElement): () => void {
  let lastTypedAt = performance.now();
  const stop = () => dialog.removeEventListener('keydown', refuse, true);
  function refuse(event: KeyboardEvent) {
    const isAnswer = event.key === 'Enter' || event.key === ' ';
    if (!isAnswer && event.key.length > 1) return;
    const restMs = event.timeStamp - lastTypedAt;
    lastTypedAt = event.timeStamp;
    if (restMs >= pauseMs) stop();
    else if (isAnswer && event.target instanceof HTMLButtonElement) {
      event.preventDefault();
      event.stopPropagation();
    }
  }
  dialog.addEventListener('keydown', refuse, true);
  return stop;
}

/**
 * For the content of a question that opens right after a click, but isn't what the user has asked for: they
 * may type on, and a Space between two words is no answer.
 */
export function useRefusesTypedKeys(content: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const dialog = content.current?.closest<HTMLElement>('[role="dialog"]');
    return dialog ? refuseTypedKeys(dialog) : undefined;
  }, [content]);
}

/**
 * Keeps a dialog that opens by itself, or long after the click, from taking a press that was meant
 * for what it covers: its buttons ignore Enter and Space until nobody has typed for a second, and
 * clicks of the first moment. These it ignores also if it opens a little late, or follows another dialog,
 * whose button may have been in the same place.
 */
export function useRefusesAccidents(content: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    const dialog = content.current?.closest<HTMLElement>('[role="dialog"]');
    const panel = dialog?.querySelector<HTMLElement>('.ant-modal-container');
    if (!dialog || !panel || (isJustAskedFor(promptMs) && !hasOpenDialog())) return;
    if (isJustAskedFor()) return refuseFirstClicks(panel);

    const acceptKeys = refuseTypedKeys(dialog);
    const acceptClicks = refuseFirstClicks(panel);
    return () => {
      acceptClicks();
      acceptKeys();
    };
  }, [content]);
}
