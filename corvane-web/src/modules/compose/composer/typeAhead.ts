import { mailBoxToPerson } from 'corvane-spec';
import { convertInputToMailBoxDisplayItems, convertPlainTextToHtml } from 'corvane-utils';
import { isTextField, typeKey } from '#web/utils/index.ts';
import type { Composer } from '../tabs/composeWindows.ts';

interface TypeAhead {
  text: string;
  /** The user went on with something else before the mail was ready. */
  hasLeft: boolean;
  isRunning(): boolean;
  /** Takes no more keys. What was typed so far still goes into the mail. */
  stop(): void;
  leave(): void;
}

/** Nobody types blindly for longer, and a page that fails to load must not hold the keyboard. */
const longestWaitMs = 15_000;

const typeAheads = new WeakMap<Composer, TypeAhead>();
let latest: TypeAhead | undefined;

/** Marks the page that shows a compose, for `startTypeAhead`. */
export const composeIdAttribute = 'data-compose-id';

const findPage = ({ composeId }: Composer) =>
  document.querySelector(`[${composeIdAttribute}="${composeId}"]`);

function getFocusedField(): HTMLElement | undefined {
  const { activeElement } = document;
  return isTextField(activeElement) ? activeElement : undefined;
}

/**
 * Call this at the click that opens a mail. Until a field of the mail has the focus, what is typed is
 * kept for it, and reaches neither another mail nor the page behind.
 */
export function startTypeAhead(composer: Composer): void {
  if (typeAheads.get(composer)?.isRunning()) return;
  latest?.leave();
  const listeners = new AbortController();
  const { signal } = listeners;
  const timer = setTimeout(leave, longestWaitMs);
  const typeAhead: TypeAhead = {
    text: '',
    hasLeft: false,
    isRunning: () => !signal.aborted,
    stop() {
      clearTimeout(timer);
      listeners.abort();
    },
    leave,
  };
  typeAheads.set(composer, typeAhead);
  latest = typeAhead;
  const firstField = getFocusedField();
  const keysDown = new Set<string>();

  function leave() {
    if (signal.aborted) return;
    typeAhead.hasLeft = true;
    typeAhead.stop();
    if (!typeAhead.text.trim()) return;
    const keep = () => keepText(composer, typeAhead.text);
    if (composer.value.isDefaultContentReady) keep();
    else composer.onInitSuccess(keep);
  }

  function onKeyDown(event: KeyboardEvent) {
    const field = getFocusedField();
    if (field && field !== firstField) {
      endTypeAhead(composer);
      return;
    }
    if (event.key === 'Escape') return typeAhead.stop();
    // The key that opened the mail may still be held.
    if (event.repeat && !keysDown.has(event.code)) return;
    const text = typeKey(typeAhead.text, event);
    if (text === undefined) return;
    keysDown.add(event.code);
    typeAhead.text = text;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  function onMouseDown({ target, detail }: MouseEvent) {
    // The second press of a double click belongs to the first.
    if (detail > 1) return;
    const frame =
      target instanceof Element ? target.closest('[role="dialog"], [role="tabpanel"]') : undefined;
    if (!frame?.contains(findPage(composer))) leave();
  }

  window.addEventListener('keydown', onKeyDown, { capture: true, signal });
  window.addEventListener('mousedown', onMouseDown, { capture: true, signal });
  void composer.whenEnded().then(typeAhead.stop);
}

/** Whether a mail that has become ready may take the focus. */
export const isFocusExpected = (composer: Composer) => !typeAheads.get(composer)?.hasLeft;

export const stopTypeAhead = (composer: Composer) => typeAheads.get(composer)?.stop();

/** Writes what was typed ahead into the mail's field that has the focus, once one has. */
export function writeTypedAhead(composer: Composer): void {
  const typeAhead = typeAheads.get(composer);
  const field = getFocusedField();
  if (!typeAhead || typeAhead.hasLeft || !field || !findPage(composer)?.contains(field)) return;
  const { text } = typeAhead;
  typeAhead.text = '';
  typeAhead.stop();
  if (!text) return;
  const isOneLine = field instanceof HTMLInputElement;
  const editable = field instanceof HTMLIFrameElement ? field.contentDocument : document;
  editable?.execCommand('insertText', false, text.replaceAll(/[\n\t]/g, isOneLine ? ';' : '$&'));
}

/** Call this once the whole page is there. If none of its fields has the focus, the user has left. */
export function endTypeAhead(composer: Composer): void {
  writeTypedAhead(composer);
  typeAheads.get(composer)?.leave();
}

/** For a mail that the user has left: the text goes where the caret would have been. */
function keepText(composer: Composer, text: string): void {
  const { toRecipients, ccRecipients, bccRecipients, body } = composer.value.mailData;
  if (toRecipients.length + ccRecipients.length + bccRecipients.length === 0) {
    composer.setTo(convertInputToMailBoxDisplayItems(text).map(mailBoxToPerson));
  } else {
    const isHtml = body.contentType === 'html';
    const opening = isHtml ? `<div>${convertPlainTextToHtml(text)}</div>` : `${text}\n`;
    composer.setBodyContent(opening + body.content);
  }
}
