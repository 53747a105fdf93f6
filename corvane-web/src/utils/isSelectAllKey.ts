type KeyPress = Pick<KeyboardEvent, 'key' | 'code' | 'ctrlKey' | 'metaKey' | 'altKey'>;

/**
 * Ctrl+A on any keyboard: a French one has its "A" in another place, and a Russian one has no
 * Latin letters.
 */
export function isSelectAllKey({ key, code, ctrlKey, metaKey, altKey }: KeyPress): boolean {
  const isPressed = /^[a-z]$/i.test(key) ? key.toLowerCase() === 'a' : code === 'KeyA';
  return isPressed && (ctrlKey || metaKey) && !altKey;
}
