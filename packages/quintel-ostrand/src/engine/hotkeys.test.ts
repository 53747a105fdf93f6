/*
 * Checks the matching of combinations with plain event objects: exact modifiers, the plus sign as
 * a key, an unknown name, and the fallback to the key's place.
 */
import { expect, it } from 'vitest';
import { create, createHotkeyTest, hotkeys, type KeyPress } from './hotkeys.ts';

const none = { altKey: false, ctrlKey: false, metaKey: false, shiftKey: false };
const press = (key: string, more: Partial<KeyPress> = {}): KeyPress => ({ ...none, key, ...more });

it('matches keys with exactly their modifiers', () => {
  const test = createHotkeyTest(['ctrl+shift+left', 'alt++', 'space']);
  expect(test(press('ArrowLeft', { ctrlKey: true, shiftKey: true }))).toBe(true);
  expect(test(press('ArrowLeft', { ctrlKey: true }))).toBe(false);
  expect(test(press('+', { altKey: true }))).toBe(true);
  expect(test(press(' '))).toBe(true);
  expect(create('noSuchKey')(press('a'))).toBe(false);
});

it('knows the shortcuts on a layout without Latin letters', () => {
  expect(hotkeys.isUndo(press('я', { ctrlKey: true, code: 'KeyZ' }))).toBe(true);
  // A 'w' at the place of Z, as on a French layout, is a Latin letter, so it counts as itself and
  // Ctrl+W isn't undo.
  expect(hotkeys.isUndo(press('w', { ctrlKey: true, code: 'KeyZ' }))).toBe(false);
  expect(hotkeys.isRedo(press('Z', { ctrlKey: true, shiftKey: true }))).toBe(true);
});
