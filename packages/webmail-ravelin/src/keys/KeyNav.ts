import { createClass } from '../class/createClass.ts';
import { extend } from '../class/extend.ts';
import { setStyle } from '../dom/styles.ts';
import { env } from '../env/env.ts';
import { eventTarget } from '../events/eventTarget.ts';
import { KEY_NAME_LOOKUP } from './keyDefine.ts';

export interface KeyNavConfig {
  /** The element (or document) whose key events are watched. */
  cfg_target: HTMLElement | Document | null;
  /** Turns the input method off on the target. */
  cfg_no_ime?: 0 | 1;
  /** Blocks keys that no shortcut matches. */
  cfg_key_disabled?: 0 | 1;
}

export interface KeyCommand {
  evt: KeyboardEvent;
  command: string;
}

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    KeyCommand: KeyCommand;
  }
}

export type KeyEventType = 'keydown' | 'keyup' | 'keypress';

interface Shortcut {
  keyCode: number;
  altKey: boolean;
  ctrlKey: boolean;
  shiftKey: boolean;
  command: string;
}

/** The code of a key event that an input method is processing. */
const imeKeyCode = 229;

/**
 * Fires `KeyCommand` for the shortcuts pressed on an element. The key event then goes no further up
 * the document; preventing its default action is up to the handler.
 */
export class KeyNav extends createClass({ Implements: [eventTarget] }) {
  static override className = 'KeyNav';

  declare cfg_target: KeyNavConfig['cfg_target'];
  declare cfg_no_ime: 0 | 1;
  declare cfg_key_disabled: KeyNavConfig['cfg_key_disabled'];
  declare private shortcuts: Record<KeyEventType, Shortcut[]>;
  declare private isComposing: boolean;

  constructor(config: KeyNavConfig) {
    super(extend(config, { cfg_no_ime: 0 as const }));
  }

  override initialize(config: KeyNavConfig): void {
    super.initialize(config);
    this.cfg_get_event_target ??= () => this.cfg_target;
    this.shortcuts = { keydown: [], keyup: [], keypress: [] };
    this.isComposing = false;
    this.on('keydown', (evt) => this.keydownHandler(evt));
    this.on('keyup keypress', (evt) => this.fireMatches(evt));
    this.on('compositionstart', () => {
      this.isComposing = true;
    });
    this.on('compositionend', () => {
      this.isComposing = false;
    });
    if (this.cfg_no_ime && this.cfg_target && 'style' in this.cfg_target) {
      setStyle(this.cfg_target, 'ime-mode', 'disabled');
    }
  }

  /**
   * `pattern` has alternatives separated by commas, such as `Ctrl+Y,Ctrl+Shift+Z`. Modifiers match
   * exactly, and Ctrl is the Command key on macOS. Unknown keys are left out.
   */
  addShortcut(pattern: string, command: string, eventType: KeyEventType = 'keydown'): void {
    this.shortcuts[eventType]?.push(...parsePattern(pattern, command));
  }

  /** Whether the user is composing text with an input method. */
  isComposition(): boolean {
    return this.isComposing;
  }

  private keydownHandler(evt: KeyboardEvent): void {
    if (this.fireMatches(evt) || !this.cfg_key_disabled) return;
    // Its later key-up or key-press would not come.
    const isNeededLater =
      this.match(evt, 'keyup').length > 0 || this.match(evt, 'keypress').length > 0;
    if (!isNeededLater) evt.preventDefault();
  }

  private fireMatches(evt: KeyboardEvent): boolean {
    const matches = this.match(evt, evt.type as KeyEventType);
    for (const { command } of matches) {
      const event = this.fire('KeyCommand', { evt, command });
      if (event.isImmediatePropagationStopped()) break;
    }
    if (matches.length > 0) evt.stopPropagation();
    return matches.length > 0;
  }

  private match(evt: KeyboardEvent, eventType: KeyEventType): Shortcut[] {
    const keyCode =
      evt.keyCode === imeKeyCode ? KEY_NAME_LOOKUP[evt.code.toLowerCase()] : evt.keyCode;
    const ctrlKey = env.isMac ? evt.metaKey : evt.ctrlKey;
    return this.shortcuts[eventType].filter(
      (shortcut) =>
        shortcut.keyCode === keyCode &&
        shortcut.altKey === evt.altKey &&
        shortcut.ctrlKey === ctrlKey &&
        shortcut.shiftKey === evt.shiftKey,
    );
  }
}

function parsePattern(pattern: string, command: string): Shortcut[] {
  return pattern.split(',').flatMap((alternative) => {
    const words = alternative.split('+').map((word) => word.trim().toLowerCase());
    const keyCode = KEY_NAME_LOOKUP[words.pop() ?? ''];
    if (keyCode === undefined) return [];
    return {
      keyCode,
      altKey: words.includes('alt'),
      ctrlKey: words.includes('ctrl'),
      shiftKey: words.includes('shift'),
      command,
    };
  });
}
