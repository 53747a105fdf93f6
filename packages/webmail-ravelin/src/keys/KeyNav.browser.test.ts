/*
 * Checks in a real DOM which key events become commands, which go on to the body and which lose
 * their default action. `createNav` logs commands in the shared `commands` list, and `press` sends
 * synthetic key events to the shared `target`.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { KeyNav, type KeyNavConfig } from './KeyNav.ts';

const commands: string[] = [];
let target: HTMLElement;

function createNav(config: Partial<KeyNavConfig> = {}): KeyNav {
  const nav = new KeyNav({ cfg_target: target, ...config });
  nav.on('KeyCommand', ({ command }) => void commands.push(command));
  return nav;
}

function press(keyCode: number, init: KeyboardEventInit = {}, type = 'keydown'): KeyboardEvent {
  // The checks depend on both flags: without `bubbles` the body would not hear the event, and
  // without `cancelable` `defaultPrevented` would stay false.
  const evt = new KeyboardEvent(type, { keyCode, bubbles: true, cancelable: true, ...init });
  target.dispatchEvent(evt);
  return evt;
}

beforeEach(() => {
  commands.length = 0;
  // A new input for each test keeps the watchers of earlier tests, which may not be disposed, from
  // hearing its key presses.
  target = document.createElement('input');
  document.body.replaceChildren(target);
});

test('matches the modifiers exactly', () => {
  const nav = createNav();
  nav.addShortcut('Ctrl+Y,Ctrl+Shift+Z, nokey', 'redo');
  nav.addShortcut('UP', 'up');
  press(89, { ctrlKey: true });
  press(90, { ctrlKey: true, shiftKey: true });
  press(89, { ctrlKey: true, shiftKey: true });
  press(38, { shiftKey: true });
  press(38);
  expect(commands).toEqual(['redo', 'redo', 'up']);
});

test('fires all matches until one stops; the event goes no further', () => {
  const nav = createNav();
  nav.addShortcut('enter', 'first');
  nav.addShortcut('enter', 'second');
  const onBody = vi.fn();
  document.body.addEventListener('keydown', onBody, { once: true });
  press(13);
  nav.on('KeyCommand', (_, event) => event.stopImmediatePropagation());
  // An input method reports 229, so the key is found by `code`: `Enter` becomes `enter`, which is
  // 13. The handler added above then stops the loop before `second`.
  press(229, { code: 'Enter' });
  expect(commands).toEqual(['first', 'second', 'first']);
  expect(onBody).not.toHaveBeenCalled();
  press(65);
  expect(onBody).toHaveBeenCalledOnce();
});

test('can block all other keys, but not those needed on key-up', () => {
  const nav = createNav({ cfg_key_disabled: 1 });
  nav.addShortcut('a', 'typed', 'keyup');
  nav.addShortcut('b', 'pressed');
  const isBlocked = (keyCode: number) => press(keyCode).defaultPrevented;
  // 65 is left alone for its key-up shortcut, 66 matches on key-down, and 67 matches nothing and
  // is blocked.
  expect([65, 66, 67].map(isBlocked)).toEqual([false, false, true]);
  press(65, {}, 'keyup');
  expect(commands).toEqual(['pressed', 'typed']);
  nav.dispose();
  expect(isBlocked(67)).toBe(false);
});
