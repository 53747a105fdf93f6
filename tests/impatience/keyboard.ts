import { cdp } from 'vitest/browser';

const codes: Record<string, number> = {
  Backspace: 8,
  Tab: 9,
  Enter: 13,
  Escape: 27,
  ' ': 32,
  End: 35,
  Home: 36,
  ArrowLeft: 37,
  ArrowUp: 38,
  ArrowRight: 39,
  ArrowDown: 40,
  Delete: 46,
};
const modifierBits = { Alt: 1, Control: 2, Shift: 8 };

/** Presses a key, as in "Control+a". Much faster than the test runner's own keyboard. */
export async function press(keys: string): Promise<void> {
  const [key = '', ...held] = keys.split('+').reverse();
  const modifiers = held.reduce((bits, name) => bits | modifierBits[name as 'Shift'], 0);
  // The codes of punctuation marks depend on the layout; those of their characters are other keys.
  const isLetter = /^[a-z\d]$/i.test(key);
  const windowsVirtualKeyCode = codes[key] ?? (isLetter ? key.toUpperCase().charCodeAt(0) : 0);
  const code = /^[a-z]$/.test(key) ? `Key${key.toUpperCase()}` : key === ' ' ? 'Space' : key;
  const isText = key.length === 1 && !(modifiers & modifierBits.Control);
  const text = key === 'Enter' ? '\r' : isText ? key : undefined;
  const event = { key, code, modifiers, windowsVirtualKeyCode };
  await Promise.all([
    cdp().send('Input.dispatchKeyEvent', {
      ...event,
      type: text === undefined ? 'rawKeyDown' : 'keyDown',
      text,
    }),
    cdp().send('Input.dispatchKeyEvent', { ...event, type: 'keyUp' }),
  ]);
}

export async function type(text: string): Promise<void> {
  // The browser takes them in this order.
  await Promise.all([...text].map((letter) => press(letter === '\n' ? 'Enter' : letter)));
}
