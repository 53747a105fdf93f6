/*
 * Adds ready-made groups of shortcuts to a `KeyNav`, and tells whether a key event is plain
 * typing. A missing `KeyNav` is skipped, so callers need not check for it. Adding a group twice
 * makes each of its commands fire twice per key press, as `KeyNav` keeps duplicates.
 */
import type { KeyEventType, KeyNav } from './KeyNav.ts';
import { keyDefine } from './keyDefine.ts';

type Target = KeyNav | null | undefined;

/** The kit's usual sets of shortcuts. */
export const keyHelper = {
  addClipboardShortcut(keyNav: Target, isReadOnly?: boolean | 0 | 1): void {
    addShortcuts(keyNav, { 'Ctrl+C': 'copy', 'Ctrl+A': 'selectAll' });
    if (isReadOnly) return;
    addShortcuts(keyNav, {
      'Ctrl+V': 'paste',
      'Ctrl+X': 'cut',
      'Ctrl+Z': 'undo',
      'Ctrl+Y,Ctrl+Shift+Z': 'redo',
    });
  },

  addShiftShortcut(keyNav: Target): void {
    // Modifiers match exactly, so these can share a `KeyNav` with the plain direction keys:
    // Shift+Up fires `selectUp` but not `moveUp`.
    addShortcuts(keyNav, {
      'Shift+Up': 'selectUp',
      'Shift+Down': 'selectDown',
      'Shift+Left': 'selectLeft',
      'Shift+Right': 'selectRight',
      'Shift+Home': 'selectStart',
      'Shift+End': 'selectEnd',
    });
  },

  addDirectionShortcut(keyNav: Target): void {
    addShortcuts(keyNav, {
      Up: 'moveUp',
      Down: 'moveDown',
      Left: 'moveLeft',
      Right: 'moveRight',
      Home: 'moveStart',
      End: 'moveEnd',
    });
  },

  /** Every key that types a character has the same command. */
  addTypingCharacterShortcut(keyNav: Target, command: string): void {
    // On key-down the character is not yet in the field; on key-up it is. If Shift is released
    // before a digit, the digit's key-up matches the plain group instead, with the same command.
    const groups: [string, KeyEventType][] = [
      [keyDefine.NUMBER, 'keyup'],
      [keyDefine.SHIFT_NUMBER, 'keyup'],
      [keyDefine.CHARACTER, 'keydown'],
      [keyDefine.SHIFT_CHARACTER, 'keydown'],
      [keyDefine.SMALL_NUMBER, 'keydown'],
      [keyDefine.SYMBOL, 'keydown'],
      [keyDefine.SHIFT_SYMBOL, 'keydown'],
      [keyDefine.MISC_CHARACTER, 'keyup'],
    ];
    for (const [pattern, eventType] of groups) keyNav?.addShortcut(pattern, command, eventType);
  },

  /** Letters, digits, the keypad, Backspace and Delete, without a modifier. */
  isKeyCodeTyping(evt: KeyboardEvent): boolean {
    const { keyCode } = evt;
    if (evt.ctrlKey || evt.shiftKey || evt.altKey || evt.metaKey) return false;
    // The last range holds the keypad's digits, 96 to 105, and its operators up to 111. The 229 of
    // an input method is in no range and gives false.
    return (
      (keyCode >= 65 && keyCode <= 90) ||
      (keyCode >= 48 && keyCode <= 57) ||
      (keyCode >= 96 && keyCode <= 111) ||
      keyCode === 8 ||
      keyCode === 46
    );
  },
};

function addShortcuts(keyNav: Target, commands: Record<string, string>): void {
  for (const [pattern, command] of Object.entries(commands)) keyNav?.addShortcut(pattern, command);
}
