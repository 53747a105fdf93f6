import { flushSync } from 'react-dom';
import { getI18n } from 'react-i18next';
import { findFrame, focusFrame } from './focusFrame.ts';
import { isFocusFree } from './isFocusFree.ts';
import { buttons, findTextToGoOn, noteText, pages } from './keepTextFocus.ts';
import { takeTypedOverQuestion } from './typedOverQuestion.ts';
import { typeKey } from './typeKey.ts';
import { isMovingByKeys, isTextField, isTypingOn, isUsingKeys } from './userInput.ts';

/** The model of a mail or event that is being written, or a field of its page that opens later. */
export interface Written {
  readonly composeId: string;
}

interface TypeAheadOptions {
  /** Writes the text into the model, for a user who has left before the page was ready. */
  keepText: (text: string) => void;
  /** Receives the text with each key. */
  onType?: (text: string) => void;
  /** What was typed already. */
  text?: string;
  /** Calls off what opens. Otherwise, the key changes nothing. */
  onEscape?: () => void;
  /** Whether the text may be meant for a field that the user has gone to by then. Otherwise it is kept. */
  isFor?: (field: HTMLElement) => boolean;
}

interface TypeAhead {
  text: string;
  /** The user went on with something else before the page was ready. */
  hasLeft: boolean;
  isFor(field: HTMLElement): boolean;
  isRunning(): boolean;
  /** Whether it takes the next letter, which could also be for another field or a dialog in front. */
  isReceiving(): boolean;
  /** Whether the user is in a menu, dialog or panel for a while, which will return the focus. */
  isWaiting(): boolean;
  /** Whether the focus is in the field out of sight that stands in for the one that is still loading. */
  hasFocus(): boolean;
  /** Takes no more keys. What was typed so far still goes into the page. */
  stop(): void;
  /** Stops, and returns the text for the page or model that takes it. */
  take(): string;
  leave(): void;
}

/** Nobody types blindly for longer, and a page that fails to load must not hold the keyboard. */
const longestWaitMs = 15_000;

const typeAheads = new WeakMap<Written, TypeAhead>();
const changeListeners = new Set<() => void>();
let latest: TypeAhead | undefined;
let latestModel: Written | undefined;

/** Marks the page that shows what is being written, for `startTypeAhead`. */
export const composeIdAttribute = 'data-compose-id';

/** Calls the listener when text is typed ahead, taken or kept. Returns an unsubscribe function. */
export function onTypeAheadChange(listener: () => void): () => void {
  changeListeners.add(listener);
  return () => changeListeners.delete(listener);
}

function notifyChange(): void {
  for (const listener of changeListeners) listener();
}

const toPageSelector = ({ composeId }: Written) => `[${composeIdAttribute}="${composeId}"]`;

const findPage = (model: Written) => document.querySelector(toPageSelector(model));

export const isInPage = (model: Written, element: unknown) =>
  element instanceof Element && element.closest(toPageSelector(model)) !== null;

/** What holds the focus for a view that is still loading. A modal dialog would take it back. */
const placeholders = '[role="tabpanel"], [role="dialog"]:not([aria-modal="true"])';

function getFocusedField(): HTMLElement | undefined {
  const { activeElement } = document;
  return isTextField(activeElement) ? activeElement : undefined;
}

const isFromInputMethod = ({ key, isComposing }: KeyboardEvent) =>
  isComposing || key === 'Process' || key === 'Dead';

/** A field out of sight. Input methods write only into a field, and into the one with the focus. */
function createInputMethodField(onText: (text: string) => void) {
  const field = document.createElement('textarea');
  field.tabIndex = -1;
  field.setAttribute('aria-label', getI18n().t('misctext.loading'));
  field.style.cssText = 'position: fixed; top: 0; width: 1px; height: 1px; opacity: 0';
  let isTakingText = false;
  const takeText = () => {
    onText(field.value);
    field.value = '';
  };
  field.addEventListener('keydown', (event) => {
    isTakingText = isFromInputMethod(event) || event.ctrlKey;
  });
  // The key that opened the page can still write.
  field.addEventListener('beforeinput', (event) => {
    if (!isTakingText && !event.isComposing) event.preventDefault();
  });
  field.addEventListener('input', (event) => {
    if (event instanceof InputEvent && !event.isComposing) takeText();
  });
  field.addEventListener('compositionend', takeText);
  field.addEventListener('focusin', (event) => {
    // A dialog around the page would take the focus back, and other views return it to where it was before.
    event.stopPropagation();
    // After a menu, the user goes on here, as in any text.
    noteText(event, false);
  });
  document.body.append(field);
  return field;
}

/**
 * Call this at the click that opens a mail or event. Until a field of its page has the focus, what is
 * typed is kept for it, and reaches neither another text nor the page behind.
 */
export function startTypeAhead(
  model: Written,
  { keepText, onType, text: given = '', onEscape, isFor = () => true }: TypeAheadOptions,
): void {
  const earlier = typeAheads.get(model);
  if (earlier?.isRunning()) return;
  const arriving = given + takeTypedOverQuestion();
  const text = (earlier?.text ?? '') + arriving;
  if (latest !== earlier) latest?.leave();
  const listeners = new AbortController();
  const { signal } = listeners;
  const timer = setTimeout(leave, longestWaitMs);
  const typeAhead: TypeAhead = {
    text,
    hasLeft: false,
    isFor,
    isRunning: () => !signal.aborted,
    isReceiving: () => !(signal.aborted || isOutsidePages() || getNewField()),
    isWaiting: () => !signal.aborted && isOutsidePages(),
    hasFocus: () => !signal.aborted && document.activeElement === inputMethodField,
    stop() {
      clearTimeout(timer);
      if (signal.aborted) return;
      listeners.abort();
      window.addEventListener('focusin', endStandIn, true);
      endStandIn();
    },
    take() {
      const { text } = typeAhead;
      typeAhead.text = '';
      typeAhead.stop();
      notifyChange();
      return text;
    },
    leave,
  };
  typeAheads.set(model, typeAhead);
  latest = typeAhead;
  latestModel = model;
  if (arriving) onType?.(text);
  const firstField = getFocusedField();
  /** What is typed from now on isn't for that, such as the search, or a menu that is still fading out. */
  const { activeElement } = document;
  const opener = activeElement?.closest('[aria-modal="true"], [role="menu"]') ?? activeElement;
  const keysDown = new Set<string>();
  /** Most pages are there before they would need it. */
  let inputMethodField: HTMLElement | undefined;

  function type(text: string) {
    typeAhead.text = text;
    onType?.(text);
    notifyChange();
  }

  function leave() {
    const { text } = typeAhead;
    if (signal.aborted && !text) return;
    typeAhead.text = '';
    // This can focus the frame of the page, which isn't a return.
    typeAhead.stop();
    typeAhead.hasLeft = true;
    if (text.trim()) keepText(text);
    notifyChange();
  }

  const getNewField = () => {
    const field = getFocusedField();
    return field === firstField || field === inputMethodField ? undefined : field;
  };

  /** Whether the focus is in front of the tabs and small windows, or beside them: it returns from there. */
  function isOutsidePages(): boolean {
    const { activeElement, body } = document;
    if (!activeElement || activeElement === body || activeElement === inputMethodField)
      return false;
    const isInOpener = opener !== body && opener?.contains(activeElement);
    return !(isInOpener || activeElement.closest(pages));
  }

  function endStandIn() {
    if (isOutsidePages()) return;
    window.removeEventListener('focusin', endStandIn, true);
    const hadFocus = inputMethodField && document.activeElement === inputMethodField;
    inputMethodField?.remove();
    if (!hadFocus) return;
    const page = findPage(model);
    if (page) focusFrame(page);
    else firstField?.focus();
  }

  function takeFocus() {
    if (signal.aborted || getNewField()) return;
    inputMethodField ??= createInputMethodField((text) => type(typeAhead.text + text));
    inputMethodField.focus({ preventScroll: true });
  }

  function onKeyDown(event: KeyboardEvent) {
    if (getNewField()) {
      endTypeAhead(model);
      return;
    }
    if (isOutsidePages()) return;
    if (event.key === 'Escape' && !event.isComposing) return onEscape?.();
    // The key that opened the page may still be held.
    if (event.repeat && !keysDown.has(event.code)) return;
    const text = typeKey(typeAhead.text, event);
    if (text === undefined) return;
    keysDown.add(event.code);
    type(text);
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  /** A press on a button leaves the user here, as in any text, and so does what it opens in front. */
  function onMouseDown({ detail }: MouseEvent) {
    // The second press of a double click belongs to the first.
    if (detail > 1) return;
    // The browser moves the focus after the event.
    setTimeout(() => {
      const isHere = typeAhead.hasFocus() || isOutsidePages() || isPageInUse(model);
      if (!(signal.aborted || isHere)) leave();
    });
  }

  function onFocusIn({ target }: FocusEvent) {
    if (!(target instanceof Element) || !target.matches(placeholders)) return;
    const page = findPage(model);
    if (page && !target.contains(page)) leave();
    else takeFocus();
  }

  // A window that opens first notes where the focus was.
  setTimeout(takeFocus);
  window.addEventListener('focusin', onFocusIn, { signal });
  window.addEventListener('keydown', onKeyDown, { capture: true, signal });
  window.addEventListener('mousedown', onMouseDown, { capture: true, signal });
}

/** For a tab that comes to the front, perhaps by key: what is typed from now on is meant for it. */
export function leaveTypeAheadOfOthers(panel: Element): void {
  if (latestModel && !panel.id.includes(latestModel.composeId)) latest?.leave();
}

/** Whether what is typed next is for a mail or event that is still opening. */
export const isPageOpening = () => latest?.isRunning() === true;

export const isTypingAhead = (model: Written) => typeAheads.get(model)?.isRunning() === true;

/** Whether a key that writes nothing, such as a shortcut, is meant for the page as well. */
export const hasTypeAheadFocus = (model: Written) => typeAheads.get(model)?.hasFocus() === true;

/** What has the focus, or the page for which the field out of sight has it. */
export const findFocused = (): Element | null | undefined =>
  latestModel && hasTypeAheadFocus(latestModel) ? findPage(latestModel) : document.activeElement;

export const hasStartedTypeAhead = (model: Written) => typeAheads.has(model);

/** Whether the user has turned to something else while the model loaded. */
export const hasLeftTypeAhead = (model: Written) => typeAheads.get(model)?.hasLeft === true;

/** Call it when the user does something in the page, where they may have left it while it loaded. */
export function noteReturn(model: Written): void {
  const typeAhead = typeAheads.get(model);
  if (typeAhead) typeAhead.hasLeft = false;
}

/**
 * Whether a page that has become ready may take the focus. Not from a user who has turned to something
 * else, or is in one of its one-line fields by now.
 */
export function mayTakeFocus(model: Written): boolean {
  const typeAhead = typeAheads.get(model);
  if (typeAhead?.hasLeft || typeAhead?.isWaiting()) return false;
  const ownField = findFieldOfPage(model);
  if (ownField) return !(ownField instanceof HTMLInputElement);
  // Behind a failed start, nothing has noticed where the user went.
  const field = typeAhead?.isRunning() ? undefined : getFocusedField();
  return !field?.checkVisibility({ visibilityProperty: true });
}

/** Whether the focus is in the window or tab of the page, on whatever element. */
export const isPageInUse = (model: Written) =>
  findFrame(findPage(model))?.contains(document.activeElement) === true;

/** For a model that another one replaces: returns what was typed ahead, which then belongs there. */
export const takeTypedAhead = (model: Written) => typeAheads.get(model)?.take() ?? '';

export const stopTypeAhead = (model: Written) => typeAheads.get(model)?.stop();

/** Whether anything was typed that neither the page nor the model has yet. */
export const hasTypedAhead = (model: Written) => Boolean(typeAheads.get(model)?.text.trim());

/** For a page that closes, whether it was ready or not: the model gets what it lacks. */
export const keepTypedAhead = (model: Written) => typeAheads.get(model)?.leave();

function findFieldOfPage(model: Written): HTMLElement | undefined {
  const field = getFocusedField();
  return isInPage(model, field) ? field : undefined;
}

/** Writes what was typed ahead into the field, which has the focus. False if the browser can't do it yet. */
export function insertTyped(field: HTMLElement, text: string): boolean {
  const isOneLine = field instanceof HTMLInputElement;
  // Either key ends an address. Behind a name, password or search, a blank would be one too many.
  const isAddress = field.role === 'combobox' && !field.closest('.ant-select');
  const line = isAddress ? text : text.replace(/[\n\t]+$/, '');
  const written = isOneLine ? line.replaceAll(/[\n\t]/g, isAddress ? ';' : ' ') : text;
  const editable = field instanceof HTMLIFrameElement ? field.contentDocument : document;
  return editable?.execCommand('insertText', false, written) === true;
}

/** Writes what was typed ahead into whichever field has the focus. */
export function writeTyped(text: string): void {
  const field = getFocusedField();
  if (text && field) insertTyped(field, text);
}

/**
 * For an editor that has loaded: gives it the focus and what was typed for it. Whoever is in another field
 * or a dialog stays there, and the text is kept.
 */
export function enterEditor(model: Written, focus: () => void): void {
  const typeAhead = typeAheads.get(model);
  if (!typeAhead?.isReceiving()) {
    typeAhead?.leave();
    return;
  }
  focus();
  writeTypedAhead(model, getFocusedField());
  typeAhead.leave();
}

/** Writes what was typed ahead into the page's field that has the focus, once one has. */
export function writeTypedAhead(model: Written, field = findFieldOfPage(model)): void {
  const typeAhead = typeAheads.get(model);
  if (!typeAhead || typeAhead.hasLeft || !field || !typeAhead.isFor(field)) return;
  const isWritten = !typeAhead.text || insertTyped(field, typeAhead.text);
  if (isWritten) typeAhead.take();
  else typeAhead.leave();
}

/** Call this once the whole page is there. If none of its fields has the focus, the user has left. */
export function endTypeAhead(model: Written): void {
  writeTypedAhead(model);
  typeAheads.get(model)?.leave();
}

/** Whoever types has finished with what is in front of the text: `close` ends that, and the letter goes on there. */
export function typeOn(
  event: KeyboardEvent,
  { letter, text, close }: { letter: string; text?: HTMLElement; close: () => void },
): void {
  event.preventDefault();
  event.stopPropagation();
  flushSync(close);
  text?.focus({ preventScroll: true });
  writeTyped(letter);
}

const escapeKey = { key: 'Escape', keyCode: 27, bubbles: true, cancelable: true };

/**
 * What takes no letters leaves them to the text behind or beside it: a menu, a drawer, a sidebar, or another tab or
 * window, in which the user has only looked something up.
 */
function typeOnInText(event: KeyboardEvent): void {
  const { activeElement } = document;
  const letter = typeKey('', event);
  const layer = activeElement?.closest('[role="menu"], .ant-drawer');
  if (!letter || letter === '\n' || event.defaultPrevented) return;
  const text = isTextField(activeElement) ? undefined : findTextToGoOn(activeElement);
  if (!text) return;
  const close = () => void layer?.dispatchEvent(new KeyboardEvent('keydown', escapeKey));
  if (!layer) leaveSelection(text);
  typeOn(event, { letter, text, close });
}

/** What was selected there, perhaps to be copied elsewhere, may not show any more: the letter doesn't replace it. */
function leaveSelection(text: HTMLElement): void {
  text.focus({ preventScroll: true });
  const editable = text instanceof HTMLIFrameElement ? text.contentDocument : document;
  const selection = editable?.getSelection();
  if (selection?.toString()) selection.modify('move', 'forward', 'character');
}

/** Whoever writes on after a text has gone presses no button of the page by the space, and ticks no mail. */
function ignoreSpaceOfText(event: KeyboardEvent): void {
  const { activeElement } = document;
  if (event.key !== ' ' || !isTypingOn() || isTextField(activeElement)) return;
  if (!activeElement?.closest(pages)) return;
  event.preventDefault();
  event.stopPropagation();
}

// Tests in Node import this beside the functions they need.
if (typeof window !== 'undefined') {
  // Lists, trees and buttons have a use for some letters, but not for whoever has got there by a click. A received
  // mail repeats its keys, and scrolls by the space. This comes after what keeps the keys for what is opening.
  document.addEventListener(
    'keydown',
    (event) => {
      if (!event.isTrusted) return;
      // Screen readers lead to a button without any key that the page hears.
      const isForButton = isUsingKeys() && document.activeElement?.matches(buttons);
      if (!(isMovingByKeys() || isForButton)) typeOnInText(event);
      ignoreSpaceOfText(event);
    },
    true,
  );
  window.addEventListener('keydown', (event) => {
    if (event.key !== ' ' || isFocusFree()) typeOnInText(event);
  });
}
