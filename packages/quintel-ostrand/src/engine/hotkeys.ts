/*
 * Turns combinations such as 'mod+z' into tests for key events. A common table is joined with that
 * of the running system, and for each name in the tables a test is built once, when the module
 * loads. A test asks for exactly the wanted modifiers and compares the key in lower case, with a
 * fallback to the key's place on layouts without Latin letters.
 */
import { IS_MAC } from './platform.ts';

export type KeyPress = Pick<
  KeyboardEvent,
  'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'
> & { code?: string };

type Combinations = string | readonly string[];

/** On every system. */
export const HOTKEYS = {
  bold: 'mod+b',
  italic: 'mod+i',
  /** What an input method takes for itself. */
  compose: ['left', 'right', 'up', 'down', 'backspace', 'enter'],
  selectAll: 'mod+a',
  groupSelectAll: 'mod+shift+a',
  moveBackward: 'left',
  moveForward: 'right',
  moveUpward: 'up',
  moveDownward: 'down',
  extendBackward: 'shift+left',
  extendForward: 'shift+right',
  extendUpward: 'shift+up',
  extendDownward: 'shift+down',
  deleteBackward: ['backspace', 'shift+backspace'],
  deleteForward: 'delete',
  splitBlock: 'enter',
  space: 'space',
  enter: ['enter', 'shift+enter'],
  copy: 'mod+c',
  cut: 'mod+x',
  paste: 'mod+v',
  undo: 'mod+z',
  redo: 'mod+shift+z',
} as const satisfies Record<string, Combinations>;

/**
 * Must not apply elsewhere: there 'mod' is the control key, so 'ctrl+b' would mean both bold and
 * moving backward.
 */
export const APPLE_HOTKEYS = {
  moveBackward: 'ctrl+b',
  moveForward: 'ctrl+f',
  moveUpward: 'ctrl+p',
  moveDownward: 'ctrl+n',
  moveWordBackward: 'alt+left',
  moveWordForward: 'alt+right',
  moveLineBackward: ['mod+left', 'ctrl+a'],
  moveLineForward: ['mod+right', 'ctrl+e'],
  moveBlockBackward: 'alt+up',
  moveBlockForward: 'alt+down',
  moveToDocumentStart: 'mod+up',
  moveToDocumentEnd: 'mod+down',
  extendWordBackward: 'alt+shift+left',
  extendWordForward: 'alt+shift+right',
  extendLineBackward: ['mod+shift+left', 'ctrl+shift+a'],
  extendLineForward: ['mod+shift+right', 'ctrl+shift+e'],
  extendBlockBackward: 'alt+shift+up',
  extendBlockForward: 'alt+shift+down',
  extendToDocumentStart: ['mod+shift+up', 'shift+home'],
  extendToDocumentEnd: ['mod+shift+down', 'shift+end'],
  deleteBackward: 'ctrl+h',
  deleteForward: 'ctrl+d',
  deleteLineBackward: 'mod+backspace',
  deleteLineForward: ['mod+delete', 'ctrl+k'],
  deleteWordBackward: 'alt+backspace',
  deleteWordForward: 'alt+delete',
  transposeCharacter: 'ctrl+t',
} as const satisfies Record<string, Combinations>;

/**
 * These come on top of the common ones: copy answers to both Ctrl+C and Ctrl+Insert, redo to both
 * Ctrl+Shift+Z and Ctrl+Y.
 */
export const WINDOWS_HOTKEYS = {
  moveWordBackward: 'ctrl+left',
  moveWordForward: 'ctrl+right',
  moveLineBackward: 'home',
  moveLineForward: 'end',
  moveBlockBackward: 'ctrl+up',
  moveBlockForward: 'ctrl+down',
  moveToDocumentStart: 'ctrl+home',
  moveToDocumentEnd: 'ctrl+end',
  extendWordBackward: 'ctrl+shift+left',
  extendWordForward: 'ctrl+shift+right',
  extendLineBackward: 'shift+home',
  extendLineForward: 'shift+end',
  extendBlockBackward: 'ctrl+shift+up',
  extendBlockForward: 'ctrl+shift+down',
  extendToDocumentStart: 'ctrl+shift+home',
  extendToDocumentEnd: 'ctrl+shift+end',
  deleteLineBackward: 'ctrl+shift+backspace',
  deleteLineForward: 'ctrl+shift+delete',
  deleteWordBackward: 'ctrl+backspace',
  deleteWordForward: 'ctrl+delete',
  copy: 'ctrl+insert',
  cut: 'shift+delete',
  paste: 'shift+insert',
  redo: 'ctrl+y',
} as const satisfies Record<string, Combinations>;

/**
 * Serves the type of `hotkeys` below, so a name added to a table appears there as a method by
 * itself.
 */
type KeyName = keyof typeof HOTKEYS | keyof typeof APPLE_HOTKEYS | keyof typeof WINDOWS_HOTKEYS;
export type HotkeyTest = (event: KeyPress) => boolean;

/**
 * Maps the names used in combinations to what KeyboardEvent.key reports, in lower case.
 */
const keyAliases: Readonly<Record<string, string>> = {
  left: 'arrowleft',
  right: 'arrowright',
  up: 'arrowup',
  down: 'arrowdown',
  space: ' ',
  esc: 'escape',
  return: 'enter',
  ins: 'insert',
  del: 'delete',
};

const modifiers: Readonly<Record<string, 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>> = {
  alt: 'altKey',
  option: 'altKey',
  opt: 'altKey',
  ctrl: 'ctrlKey',
  control: 'ctrlKey',
  shift: 'shiftKey',
  cmd: 'metaKey',
  command: 'metaKey',
  meta: 'metaKey',
  win: 'metaKey',
  mod: IS_MAC ? 'metaKey' : 'ctrlKey',
};

/** On a Cyrillic or Hebrew layout, Ctrl+Z reports another letter: then the key's place counts. */
function getLatinKey({ key, code = '' }: KeyPress): string {
  // Only a single character beyond ASCII is replaced: 'я' at KeyZ becomes 'z', but 'w' at KeyZ
  // stays 'w', since such a layout has its Z elsewhere.
  const isForeign = key.length === 1 && key.charCodeAt(0) > 0x7f;
  return isForeign && /^Key[A-Z]$/.test(code) ? code.slice(3).toLowerCase() : key.toLowerCase();
}

/** Returns a test for combinations such as "mod+shift+z"; "mod" is the command or control key. */
export function createHotkeyTest(combinations: Combinations): HotkeyTest {
  const tests = [combinations].flat().map((combination) => {
    const names = combination.toLowerCase().split('+');
    // A plus sign as the key leaves an empty last part: 'alt++' splits into 'alt', '' and ''. The
    // other empty part finds no modifier and has no effect.
    const name = names.pop() || '+';
    const key = keyAliases[name] ?? name;
    const wanted = new Set(names.map((each) => modifiers[each]));
    // Each modifier has to be as wanted, absent ones included, or Shift+Left would also pass as
    // Left. The key's place counts only for combinations with a modifier, so an unmodified letter
    // of another script isn't taken for a Latin one.
    return (event: KeyPress) =>
      event.altKey === wanted.has('altKey') &&
      event.ctrlKey === wanted.has('ctrlKey') &&
      event.metaKey === wanted.has('metaKey') &&
      event.shiftKey === wanted.has('shiftKey') &&
      (event.key.toLowerCase() === key || (wanted.size > 0 && getLatinKey(event) === key));
  });
  return (event) => tests.some((test) => test(event));
}

const systemHotkeys: Readonly<Record<string, Combinations>> = IS_MAC
  ? APPLE_HOTKEYS
  : WINDOWS_HOTKEYS;
const commonHotkeys: Readonly<Record<string, Combinations>> = HOTKEYS;

/** A name in no table gives a test that never passes. */
export function create(name: string): HotkeyTest {
  return createHotkeyTest([commonHotkeys[name] ?? [], systemHotkeys[name] ?? []].flat());
}

/**
 * The union of the tables, so that callers can ask for each name on each system:
 * isTransposeCharacter exists on Windows too and returns false there.
 */
const names = new Set([
  ...Object.keys(HOTKEYS),
  ...Object.keys(APPLE_HOTKEYS),
  ...Object.keys(WINDOWS_HOTKEYS),
]);

/** The shortcuts that the editor knows: `hotkeys.isUndo(event)`. */
export const hotkeys = Object.fromEntries(
  Array.from(names, (name) => [`is${name.charAt(0).toUpperCase()}${name.slice(1)}`, create(name)]),
) as Readonly<Record<`is${Capitalize<KeyName>}`, HotkeyTest>>;
