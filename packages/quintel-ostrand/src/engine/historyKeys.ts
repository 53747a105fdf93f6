/**
 * Tells from a pressed key and its modifiers whether undo or redo is meant: Cmd+Z and Cmd+Shift+Z
 * on Apple systems, elsewhere Ctrl+Z and either Ctrl+Shift+Z or Ctrl+Y.
 */
type KeyPress = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

const isApple = /mac|iphone|ipad|ipod/i.test(globalThis.navigator?.platform ?? '');

/** The command key on Apple systems, the control key elsewhere. */
const isWithMod = ({ altKey, ctrlKey, metaKey }: KeyPress) =>
  !altKey && (isApple ? metaKey && !ctrlKey : ctrlKey && !metaKey);

export const isUndo = (event: KeyPress) =>
  isWithMod(event) && !event.shiftKey && event.key.toLowerCase() === 'z';

export const isRedo = (event: KeyPress) =>
  isWithMod(event) &&
  (event.shiftKey ? event.key.toLowerCase() === 'z' : !isApple && event.key.toLowerCase() === 'y');
