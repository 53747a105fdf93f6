import { type RefObject, useLayoutEffect } from 'react';
import { insertTyped } from '#web/utils/typeAhead.ts';
import { typeKey } from '#web/utils/typeKey.ts';
import { isTextField, isWriting, watchUser } from '#web/utils/userInput.ts';

/** Nobody types blindly for longer. */
const longestWaitMs = 15_000;

interface Typed {
  text: string;
  /** The latest key that has written, which may still be held. */
  key?: string;
}

/** What was typed before the dialog was there. It belongs to no other one, should this one not open. */
let typedBeforeDialog: (Typed & { isAwaited: () => boolean }) | undefined;

/**
 * A button or list has a use for the keys that it gets. The close button only holds the focus; one that a
 * dialog renders itself has the attribute.
 */
const controls =
  'a, button:not(.ant-modal-close, [data-modal-close]), input, select, [role]:not([role="dialog"])';

/** Collects what is typed until it is stopped, or the user turns to something else. */
function collectTyped({ text, key }: Typed = { text: '' }, dialog?: HTMLElement) {
  const listeners = new AbortController();
  const { signal } = listeners;
  let isUntouched = watchUser();
  const collected = { text, key, stop, leave, signal, isAwaited: () => isUntouched() };
  const timer = setTimeout(leave, longestWaitMs);

  function stop() {
    clearTimeout(timer);
    listeners.abort();
  }
  function leave() {
    collected.text = '';
    stop();
  }
  function keepKey(event: KeyboardEvent) {
    const { target, key, code, repeat } = event;
    const isInDialog = target instanceof Element && dialog?.contains(target);
    const isClosed = key === 'Escape' || dialog?.checkVisibility() === false;
    if (isClosed || key === 'Tab' || (isInDialog && target.matches(controls))) return leave();
    // The key that opened the dialog may still be held, or be pressed again.
    const isOpening = !collected.text && (key === 'Enter' || key === ' ');
    if (repeat ? code !== collected.key : isOpening) return;
    const text = typeKey(collected.text, event);
    if (text === undefined) return;
    collected.text = text;
    collected.key = code;
    isUntouched = watchUser();
    event.preventDefault();
    if (!isInDialog) event.stopImmediatePropagation();
  }
  /** Another dialog has opened above, or this one has closed. */
  function leaveForOtherField({ target }: FocusEvent) {
    if (!isTextField(target) || dialog?.contains(target)) return;
    // The menu that the dialog was chosen from returns the focus to the page.
    if (!isUntouched() || target.closest('[aria-modal="true"]')) leave();
  }
  window.addEventListener('focusin', leaveForOtherField, { signal });
  window.addEventListener('keydown', keepKey, { capture: true, signal });
  window.addEventListener('mousedown', leave, { capture: true, signal });
  return collected;
}

function takeTypedBefore() {
  const typed = typedBeforeDialog;
  typedBeforeDialog = undefined;
  return typed?.isAwaited() ? typed : undefined;
}

function passToDialog({ stop, text, key }: ReturnType<typeof collectTyped>) {
  stop();
  typedBeforeDialog = { text, key, isAwaited: watchUser() };
}

/**
 * Like `watchUser`, for a click whose dialog opens after a response. What is typed until then is for the
 * dialog, and so doesn't tell that the user has gone on. Call the returned function once, right before the
 * dialog opens.
 */
export function keepKeysForDialog(): () => boolean {
  const typed = collectTyped();
  return () => {
    const isAwaited = typed.isAwaited();
    passToDialog(typed);
    return isAwaited;
  };
}

/** Shows nothing while the code of a dialog loads, and keeps for it what is typed. */
export function DialogLoading() {
  // Its clean-up runs before the effects of the dialog, which takes the text.
  useLayoutEffect(() => {
    const start = takeTypedBefore();
    if (!start?.text && isWriting()) return;
    const typed = collectTyped(start);
    return () => passToDialog(typed);
  }, []);
  return null;
}

/** Writes what is typed into the frame's first field that has the focus. Returns how to end that. */
function writeIntoFirstField(
  typed: ReturnType<typeof collectTyped>,
  frame: HTMLElement,
  isForField = isTextField,
) {
  function write({ target }: FocusEvent) {
    if (!(target instanceof HTMLElement && isForField(target))) return;
    // Not while React renders the field, which can lose the focus again while the frame opens.
    queueMicrotask(() => {
      if (document.activeElement !== target) return;
      typed.stop();
      if (typed.text) insertTyped(target, typed.text);
    });
  }
  frame.addEventListener('focusin', write, { signal: typed.signal });
  return typed.stop;
}

/**
 * For the placeholder of a panel in a menu or popup, whose code is loading: keeps what is typed for the
 * panel's first field.
 */
export function useKeysAheadOfPanel(placeholder: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    let frame = placeholder.current?.parentElement;
    // The popup stays when the panel takes the placeholder's place.
    while (frame && getComputedStyle(frame).display === 'contents') frame = frame.parentElement;
    if (frame && !isWriting()) writeIntoFirstField(collectTyped(undefined, frame), frame);
  }, [placeholder]);
}

const isPanelField = (target: EventTarget | null): target is HTMLElement =>
  isTextField(target) && target.closest('[data-input-menu-panel]') !== null;

/**
 * For a click on a menu's entry whose submenu holds a panel with a field, which opens a little later: keeps
 * what is typed for the field.
 */
export function keepKeysForPanel(): void {
  if (isPanelField(document.activeElement)) return;
  const typed = collectTyped();
  writeIntoFirstField(typed, document.body, isPanelField);
  // The user goes on in the menu.
  const leaveByArrow = ({ key }: KeyboardEvent) => key.startsWith('Arrow') && typed.leave();
  window.addEventListener('keydown', leaveByArrow, { capture: true, signal: typed.signal });
}

/**
 * A dialog takes the focus after its opening animation, and its fields may have to load. Until the first
 * of them has the focus, this keeps what is typed for it.
 */
export function useKeysAhead(content: RefObject<HTMLElement | null>): void {
  useLayoutEffect(() => {
    const start = takeTypedBefore();
    const dialog = content.current?.closest<HTMLElement>('[role="dialog"]');
    if (!dialog || (!start?.text && isWriting())) return;
    return writeIntoFirstField(collectTyped(start, dialog), dialog);
  }, [content]);
}
