import { refuseFirstClicks } from 'corvane-component';

/** Whoever still aims at a dialog that has faded out, presses by then. */
const lateMs = 300;

/** Fields are left out: a click there does no harm, and the next word is meant for them. */
const buttons = 'a, button:not([role]), [role="button"]';

/** The open dialogs, the lowest first. */
const openDialogs = new Set<HTMLElement>();

/** One that has been answered counts until it has faded out. */
export const hasOpenDialog = () => openDialogs.size > 0;

/** The buttons ignore clicks, Enter and Space that were meant for the dialog above. */
function refuseLatePresses(dialog: HTMLElement): void {
  for (const button of dialog.querySelectorAll<HTMLElement>(buttons)) {
    refuseFirstClicks(button, lateMs);
  }
  const end = performance.now() + lateMs;
  function refuseKey(event: KeyboardEvent) {
    const { key, repeat, target } = event;
    // A held key goes on where it began.
    if (performance.now() >= end && !repeat) {
      dialog.removeEventListener('keydown', refuseKey, true);
      return;
    }
    const isPress = key === 'Enter' || key === ' ';
    if (!isPress || !(target instanceof Element && target.matches(buttons))) return;
    event.preventDefault();
    event.stopPropagation();
  }
  dialog.addEventListener('keydown', refuseKey, true);
}

function leave(dialog: HTMLElement): void {
  const order = [...openDialogs];
  const below = order[order.indexOf(dialog) - 1];
  if (openDialogs.delete(dialog) && below) refuseLatePresses(below);
}

/** When a dialog closes, keeps the one below it from taking a press that was meant for this one. */
export function protectCovered(dialog: HTMLElement, layer: HTMLElement): () => void {
  const note = () =>
    layer.style.display === 'none' ? leave(dialog) : void openDialogs.add(dialog);
  note();
  // A dialog that is closed may stay in the page, and open again.
  const observer = new MutationObserver(note);
  observer.observe(layer, { attributeFilter: ['style'] });
  return () => {
    observer.disconnect();
    leave(dialog);
  };
}
