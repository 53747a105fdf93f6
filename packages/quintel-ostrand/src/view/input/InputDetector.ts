import type { EngineController } from '../../engine/index.ts';
import { IS_MOBILE } from '../../engine/platform.ts';
import {
  CHARACTERS_LENGTH_AFTER_USER_INPUT,
  describeParagraph,
  diffTextAreaValue,
  EMPTY_TEXT_AREA_VALUE,
  resetTextAreaValue,
} from './textAreaValue.ts';

/**
 * The text area keeps what was typed last: soft keyboards look at it, and emptying it for each letter
 * takes longer than showing the letter.
 */
const MAX_KEPT_LENGTH = 1000;

const modifierKeys = /^(Shift|Control|Alt|AltGraph|Meta|CapsLock|Dead)$/;

type KeyDown = Pick<KeyboardEvent, 'isComposing' | 'keyCode' | 'key'>;

/** Turns what happens in the hidden text area into changes of the document. */
export class InputDetector {
  readonly #controller: EngineController;
  readonly #area: { readonly current: HTMLTextAreaElement | null };
  readonly #known = { current: EMPTY_TEXT_AREA_VALUE };
  #isComposing = false;
  /** How many characters the text area has behind its caret. */
  #behind = CHARACTERS_LENGTH_AFTER_USER_INPUT;
  #hasTypedText = false;
  /** The letter whose key was pressed last. */
  #letter: string | undefined;

  constructor(
    controller: EngineController,
    area: { readonly current: HTMLTextAreaElement | null },
  ) {
    this.#controller = controller;
    this.#area = area;
  }

  get isComposing(): boolean {
    return this.#isComposing;
  }

  /** Whether the text area got its last letters from the user. */
  get hasTypedText(): boolean {
    return this.#hasTypedText;
  }

  /** Follows the text area. Returns a function that stops it. */
  listen(): () => void {
    const area = this.#area.current;
    if (!area) return () => undefined;
    const controller = new AbortController();
    const { signal } = controller;
    area.addEventListener('beforeinput', (event) => this.onBeforeInput(event), { signal });
    area.addEventListener('input', () => this.onInput(), { signal });
    area.addEventListener('compositionstart', () => this.onCompositionStart(), { signal });
    area.addEventListener('compositionend', () => this.onCompositionEnd(), { signal });
    this.reset();
    return () => controller.abort();
  }

  /** Whether hotkeys may act (`true`), and whether the key is the editor's at all (not `false`). */
  onKeyDown({ isComposing, keyCode, key }: KeyDown): boolean | undefined {
    this.#letter = undefined;
    // 229 stands for a key that an input method or a soft keyboard has taken.
    if (isComposing || keyCode === 229 || this.#isComposing) return false;
    // Behind a move or a deletion, what the text area keeps is not before the caret any more.
    if (key.length > 1 && !modifierKeys.test(key)) this.reset();
    else if (!IS_MOBILE) this.#letter = key;
    return true;
  }

  onBeforeInput(event: InputEvent): void {
    const { data, inputType } = event;
    // The browser takes as long to put a letter into the text area as the editor to show it. So the
    // text area gets it once it is on the screen.
    const isLetter = inputType === 'insertText' && data === this.#letter;
    // The editor has a history of its own.
    if (isLetter || inputType.startsWith('history')) event.preventDefault();
    if (!isLetter) return;
    this.#insert(data);
    this.#hasTypedText = true;
  }

  onInput(): void {
    const value = this.#area.current?.value ?? '';
    const { range, text } = diffTextAreaValue(this.#known.current, value, this.#behind);
    this.#remove(this.#known.current.slice(...range));
    if (this.#isComposing) {
      const { current } = this.#known;
      this.#known.current = current.slice(0, range[0]) + current.slice(range[1]);
      this.#controller.run('onOstrandComposingChange', text);
      return;
    }
    this.#insert(text);
    if (value.length < MAX_KEPT_LENGTH) {
      this.#known.current = value;
      this.#hasTypedText = true;
    } else this.reset();
  }

  onCompositionStart(): void {
    if (this.#controller.readOnly) return;
    this.#isComposing = true;
    this.#controller.run('onOstrandInput', { detail: { type: 'compositionStart' } });
  }

  /** Puts the composed text into the document. */
  onCompositionEnd(): void {
    if (!this.#isComposing) return;
    this.#isComposing = false;
    const value = this.#area.current?.value ?? '';
    const { text } = diffTextAreaValue(this.#known.current, value, this.#behind);
    this.#controller.run('onOstrandComposingChange', '');
    this.#insert(text);
    this.reset();
  }

  /** Lets screen readers find the caret's paragraph, which the page otherwise only shows. */
  describe(text: string, offset: number): void {
    const area = this.#area.current;
    // The moves of a phone's caret are told by what surrounds it at rest.
    if (!area || this.#isComposing || IS_MOBILE) return;
    this.#hasTypedText = false;
    const { value, caret } = describeParagraph(text, offset);
    this.#behind = value.length - caret;
    if (value !== this.#known.current) {
      this.#known.current = value;
      area.value = value;
    }
    if (area.selectionEnd !== caret) area.setSelectionRange(caret, caret);
  }

  reset(): void {
    this.#hasTypedText = false;
    this.#behind = CHARACTERS_LENGTH_AFTER_USER_INPUT;
    resetTextAreaValue(this.#area, this.#known);
  }

  #remove(data: string): void {
    if (data === '') return;
    this.#controller.run('onOstrandInput', { detail: { type: 'deleteContentBackward', data } });
  }

  /** Soft keyboards and dictation send line breaks as text. */
  #insert(text: string): void {
    for (const [index, data] of text.split('\n').entries()) {
      if (index > 0) this.#run('insertParagraph');
      if (data !== '') this.#run('insertText', data);
    }
  }

  #run(type: string, data?: string): void {
    this.#controller.run('onOstrandInput', {
      detail: { type, ...(data !== undefined && { data }) },
    });
  }
}
