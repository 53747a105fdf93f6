import { createMixin } from '../class/Mixin.ts';
import * as domUtils from '../dom/domUtils.ts';
import type { KeyNav } from '../keys/KeyNav.ts';
import { pasteTextareaTpl } from '../templates/controls.ts';
import { Textarea } from './Textarea.ts';
import type { Textbox } from './Textbox.ts';

declare module '../events/KitEvents.ts' {
  interface KitEvents {
    /** The pasted text. */
    PasteCommand: string;
  }
}

/**
 * Catches what is pasted with Ctrl+V in a text area out of sight, and passes it to the callback.
 * Afterwards the focus is where it was.
 */
export function createPasteBin(
  container: HTMLElement,
  keyNav: KeyNav,
  callback: (text: string) => void,
): Textarea {
  const wrap = domUtils.append(container, pasteTextareaTpl());
  const bin = new Textarea({ cfg_dom_node: wrap });
  const textarea = domUtils.find(wrap, 'textarea') as HTMLTextAreaElement;
  let focusedBefore: HTMLElement | null = null;
  const returnFocus = () => {
    if (domUtils.isFocus(textarea)) focusedBefore?.focus({ preventScroll: true });
    focusedBefore = null;
  };

  bin.on('input', (evt) => {
    // The container may be a text box, whose own text has not changed.
    evt.stopPropagation();
    const text = textarea.value;
    textarea.value = '';
    returnFocus();
    if (text) callback(text);
  });
  // Without text on the clipboard, nothing is entered.
  bin.on('keyup', returnFocus);

  keyNav.addShortcut('Ctrl+V', 'paste');
  keyNav.on('KeyCommand', ({ command }) => {
    if (command !== 'paste' || bin.objectDisposed) return;
    focusedBefore = document.activeElement as HTMLElement | null;
    textarea.focus({ preventScroll: true });
    textarea.select();
  });
  return bin;
}

/** Time for the browser to enter what is pasted from the context menu. */
const pasteDelayMs = 100;

/** Fires `PasteCommand` with what is pasted into a text box, which doesn't keep it. */
export const PasteInput = createMixin<object, Textbox>({
  mixinName: 'PasteInput',

  initialize() {
    const input = domUtils.find(this.el, 'input, textarea') as HTMLInputElement;
    const report = (text: string) => void this.fire('PasteCommand', text);
    this.registerChild(createPasteBin(this.el, this.createKeyNav(), report));
    this.on('paste', (evt) => {
      if (evt.target !== input) return;
      setTimeout(() => {
        if (this.objectDisposed) return;
        const text = this.getInputValue(true);
        input.value = '';
        if (text) report(text);
      }, pasteDelayMs);
    });
  },

  members: {},
});
