/**
 * Maps key names to key codes and builds from the same names the comma-separated patterns that
 * `KeyNav.addShortcut` takes. The two lists below feed both the lookup and the patterns, so they
 * must be set before either is built. The helpers at the end can be called earlier because
 * function declarations are hoisted.
 */
const letters = [...'abcdefghijklmnopqrstuvwxyz'];
const digits = [...'0123456789'];

/** The key codes of keys, by the name in a shortcut and by the lower-case `code` of a key event. */
export const KEY_NAME_LOOKUP: Readonly<Record<string, number>> = {
  backspace: 8,
  tab: 9,
  enter: 13,
  numpadenter: 13,
  shift: 16,
  ctrl: 17,
  alt: 18,
  pause: 19,
  capslock: 20,
  ...withCode(27, 'esc', 'escape'),
  space: 32,
  pageup: 33,
  pagedown: 34,
  end: 35,
  home: 36,
  ...withCode(37, 'left', 'arrowleft'),
  ...withCode(38, 'up', 'arrowup'),
  ...withCode(39, 'right', 'arrowright'),
  ...withCode(40, 'down', 'arrowdown'),
  insert: 45,
  delete: 46,
  ...Object.assign({}, ...digits.map((digit, n) => withCode(48 + n, digit, `digit${digit}`))),
  ...Object.assign({}, ...letters.map((letter, n) => withCode(65 + n, letter, `key${letter}`))),
  ...Object.assign(
    {},
    ...digits.map((digit, n) => withCode(96 + n, `num${digit}`, `numpad${digit}`)),
  ),
  ...withCode(106, 'nummultiply', 'numpadmultiply'),
  ...withCode(107, 'numadd', 'numpadadd'),
  ...withCode(109, 'numsubtract', 'numpadsubtract'),
  ...withCode(110, 'numdecimal', 'numpaddecimal'),
  ...withCode(111, 'numdivide', 'numpaddivide'),
  ...Object.fromEntries(Array.from({ length: 12 }, (_, n) => [`f${n + 1}`, 112 + n])),
  semicolon: 186,
  ...withCode(187, 'equals', 'equal'),
  comma: 188,
  ...withCode(189, 'dash', 'minus'),
  period: 190,
  slash: 191,
  ...withCode(192, 'graveaccent', 'backquote'),
  ...withCode(219, 'openbracket', 'bracketleft'),
  backslash: 220,
  ...withCode(221, 'closebracket', 'bracketright'),
  ...withCode(222, 'singlequote', 'quote'),
};

/**
 * These are names and not the characters, since a pattern is split at commas and plus signs. Each
 * must also be a key of `KEY_NAME_LOOKUP`, because `KeyNav` drops unknown names without an error.
 */
const symbols = [
  'semicolon',
  'equals',
  'comma',
  'dash',
  'period',
  'slash',
  'graveaccent',
  'openbracket',
  'backslash',
  'closebracket',
  'singlequote',
];

/** Shortcut patterns for groups of keys that type a character. */
export const keyDefine = {
  KEY_NAME_LOOKUP,
  NUMBER: digits.join(),
  SHIFT_NUMBER: withShift(digits),
  CHARACTER: letters.join(),
  SHIFT_CHARACTER: withShift(letters),
  /** The digits of the keypad. */
  SMALL_NUMBER: digits.map((digit) => `num${digit}`).join(),
  SYMBOL: symbols.join(),
  SHIFT_SYMBOL: withShift(symbols),
  MISC_CHARACTER: 'space,nummultiply,numadd,numsubtract,numdecimal,numdivide',
};

/**
 * Gives several names one code. For the letter `c`, n is 2, so `c` and `keyc` both get 67: the
 * first is for shortcuts, the second for the `code` of an event that an input method is
 * processing.
 */
function withCode(keyCode: number, ...names: string[]): Record<string, number> {
  return Object.fromEntries(names.map((name) => [name, keyCode]));
}

function withShift(keys: string[]): string {
  // Modifiers count only for their own alternative, so every key needs its own prefix: `0` and `1`
  // give `Shift+0,Shift+1`. `join` without an argument puts in the commas.
  return keys.map((key) => `Shift+${key}`).join();
}
