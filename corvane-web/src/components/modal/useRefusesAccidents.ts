import { refuseFirstClicks } from 'corvane-component';
import { type RefObject, useLayoutEffect } from 'react';
import { isJustAskedFor } from '#web/utils/userInput.ts';
import { hasOpenDialog } from './useProtectsCovered.ts';

const pauseMs = 1000;
/** After this time, an impatient user presses the same button again. */
const promptMs = 150;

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

    let lastTypedAt = performance.now();
    function refuse(event: KeyboardEvent) {
      const isAnswer = event.key === 'Enter' || event.key === ' ';
      if (!isAnswer && event.key.length > 1) return;
      const restMs = event.timeStamp - lastTypedAt;
      lastTypedAt = event.timeStamp;
      if (restMs >= pauseMs) {
        dialog?.removeEventListener('keydown', refuse, true);
      } else if (isAnswer && event.target instanceof HTMLButtonElement) {
        event.preventDefault();
        event.stopPropagation();
      }
    }
    dialog.addEventListener('keydown', refuse, true);
    const acceptClicks = refuseFirstClicks(panel);
    return () => {
      acceptClicks();
      dialog.removeEventListener('keydown', refuse, true);
    };
  }, [content]);
}
