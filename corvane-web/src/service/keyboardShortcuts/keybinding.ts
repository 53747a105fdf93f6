/*
 * Describes key bindings as data: how to build, compare and display them, and which ones the pages
 * and the desktop's main window use. A binding has the same field names as a KeyboardEvent, so a
 * key press can be compared with it directly. The primary modifier is a parameter, which lets one
 * definition give Ctrl on one platform and ⌘ on another.
 */
import type { AppCommand } from './appCommands.ts';

export type ShortcutContextKey = 'mailListFocus' | 'mailNavigationFocus' | 'mailTabFocus';

export type PrimaryModifierKey = 'Control' | 'Meta';

/**
 * This order is also the order of the modifiers in the displayed text.
 */
const modifiers = ['ctrlKey', 'altKey', 'shiftKey', 'metaKey'] as const;

export type Keybinding = { code: string } & Record<(typeof modifiers)[number], boolean>;

export type KeybindingInfo = {
  keybinding: Keybinding;
  command: AppCommand;
  /** The binding applies only while this context flag is true. */
  when?: ShortcutContextKey;
};

/** A binding of a physical key; modifiers that are not named must be up. */
export function createKeybinding(
  code: string,
  { primary, shiftKey = false }: { primary?: PrimaryModifierKey; shiftKey?: boolean } = {},
): Keybinding {
  return {
    code,
    ctrlKey: primary === 'Control',
    metaKey: primary === 'Meta',
    shiftKey,
    altKey: false,
  };
}

/**
 * Both Enter keys count as one, so a binding of Enter also answers to the number pad.
 */
const normalizeCode = (code: string) => (code === 'NumpadEnter' ? 'Enter' : code);

/**
 * All four modifiers must agree, so Ctrl+Alt+N doesn't match a binding of Ctrl+N.
 */
export function isSameKeyboardShortcut(first: Keybinding, second: Keybinding): boolean {
  return (
    normalizeCode(first.code) === normalizeCode(second.code) &&
    modifiers.every((modifier) => first[modifier] === second[modifier])
  );
}

export function isSameKeybindingInfo(first: KeybindingInfo, second: KeybindingInfo): boolean {
  return (
    first.command === second.command &&
    first.when === second.when &&
    isSameKeyboardShortcut(first.keybinding, second.keybinding)
  );
}

const modifierNames = {
  Control: { ctrlKey: 'Ctrl', altKey: 'Alt', shiftKey: 'Shift', metaKey: 'Meta' },
  Meta: { ctrlKey: '⌃', altKey: '⌥', shiftKey: '⇧', metaKey: '⌘' },
};

const keyNames: Readonly<Record<string, string>> = {
  ArrowDown: '↓',
  ArrowLeft: '←',
  ArrowRight: '→',
  ArrowUp: '↑',
  Escape: 'Esc',
};

/** A binding as the platform writes it: "Ctrl+Shift+F" or "⇧⌘F". */
export function formatKeybinding(binding: Keybinding, primary: PrimaryModifierKey): string {
  const held = modifiers.filter((key) => binding[key]).map((key) => modifierNames[primary][key]);
  // 'KeyF' becomes 'F' and 'Digit1' becomes '1'; a code with neither prefix, such as 'Enter',
  // stays as it is.
  const key = keyNames[binding.code] ?? binding.code.replace(/^(Key|Digit)/, '');
  return [...held, key].join(primary === 'Meta' ? '' : '+');
}

/** The bindings that every page has. None of them uses the primary modifier at present. */
export function getShortcutsKeybinding(_platform: {
  primaryModifierKey: PrimaryModifierKey;
}): KeybindingInfo[] {
  // Without the flag, the arrow keys keep their usual effect in the rest of the page.
  const when = 'mailListFocus';
  return [
    { command: 'MailListGoToNextItem', keybinding: createKeybinding('ArrowDown'), when },
    { command: 'MailListGoToPrevItem', keybinding: createKeybinding('ArrowUp'), when },
  ];
}

export const getSendKeybinding = (primary: PrimaryModifierKey): Keybinding =>
  createKeybinding('Enter', { primary });

/** The bindings of the desktop's main window. */
export function getDesktopShortcutsKeybinding(platform: {
  primaryModifierKey: PrimaryModifierKey;
}): KeybindingInfo[] {
  const primary = platform.primaryModifierKey;
  // Bindings without `when` match wherever the focus is; in handleShortcutKey they still need a
  // registered handler.
  return [
    ...getShortcutsKeybinding(platform),
    {
      command: 'StartCompose',
      keybinding: createKeybinding('KeyN', { primary }),
      when: 'mailTabFocus',
    },
    {
      command: 'ActivateSearch',
      keybinding: createKeybinding('KeyF', { primary, shiftKey: true }),
    },
    { command: 'SendMail', keybinding: getSendKeybinding(primary) },
  ];
}
