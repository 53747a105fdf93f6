import type { PageEvent } from './pageGlobals.ts';

/**
 * Whether a key's default action belongs to the browser rather than to editing or zooming. It goes
 * by key code, as the browser does, so that other keyboard layouts behave the same. Runs in the
 * page, as text.
 */
export function isBrowserShortcut(
  event: Pick<PageEvent, 'key' | 'keyCode' | 'ctrlKey' | 'altKey' | 'metaKey' | 'shiftKey'>,
  { isEditable, isFullscreenable }: { isEditable: boolean; isFullscreenable: boolean },
): boolean {
  const { key, keyCode, ctrlKey, altKey, metaKey, shiftKey } = event;
  if (key === 'F11') return !isFullscreenable;
  // Shift+F10 opens the context menu.
  if (/^F\d+$/.test(key)) return !(key === 'F10' && shiftKey);
  if (key.startsWith('Browser')) return true;
  if (key === 'Escape') return shiftKey;
  const isLetter = keyCode >= 65 && keyCode <= 90;
  if (altKey && !ctrlKey) return isLetter || ['ArrowLeft', 'ArrowRight', 'Home'].includes(key);
  if (!ctrlKey && !metaKey) return false;
  if (key === 'Delete') return shiftKey;
  const editing = shiftKey ? 'VZ' : `ACVXYZ${isEditable ? 'BIU' : ''}`;
  return isLetter && !editing.includes(String.fromCharCode(keyCode));
}
