import type { KeyboardEvent } from 'react';

/**
 * Keeps the key presses in a popup from what holds it, which would take arrows, letters and Enter for
 * its own. Escape, which closes the popup, and the window's shortcuts, such as Ctrl+N, go on.
 */
export function keepKey(event: KeyboardEvent): void {
  const isShortcut = (event.ctrlKey || event.metaKey) && event.key.length === 1;
  if (event.key !== 'Escape' && !isShortcut) event.stopPropagation();
}
