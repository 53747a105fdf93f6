/** Other popups with this role don't return the focus here when they end. */
const isInDialog = () => document.activeElement?.closest('.ant-modal') != null;

const waiting = new Set<() => void>();

/**
 * Calls back now, or once the dialog that has the focus is gone and has returned it. A question about a
 * deletion can still be closing when its mail has left, with the button that was clicked.
 */
export function afterDialog(callback: () => void): void {
  if (isInDialog()) waiting.add(callback);
  else callback();
}

/** For whoever has just returned the focus. */
export function endWaiting(): void {
  if (isInDialog()) return;
  const callbacks = [...waiting];
  waiting.clear();
  for (const callback of callbacks) callback();
}
