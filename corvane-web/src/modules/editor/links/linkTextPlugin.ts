import { matchLink } from 'roosterjs-content-model-api';
import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { isText } from '../core/nodeTypes.ts';
import { findAnchorInEditor } from './linkEditing.ts';

interface LinkSelection {
  anchor: HTMLAnchorElement;
  text: Text;
  start: number;
  end: number;
}

/** What continues a URL. Punctuation more often ends the sentence. */
const urlCharacter = /^[\w/#%&=+~-]$/;

/** ASCII without spaces and colons: no other URL, nor the words of a language that has no spaces. */
const urlPart = /^[!-9;-~]+$/;

/** The selection, if it is within one text of a link. */
function findInLink(root: HTMLElement): LinkSelection | undefined {
  const selection = root.ownerDocument.getSelection();
  const text = selection?.anchorNode;
  if (!selection || !isText(text) || selection.focusNode !== text) return undefined;
  const anchor = findAnchorInEditor(text.parentElement, root);
  if (!anchor?.hasAttribute('href')) return undefined;
  const { anchorOffset, focusOffset } = selection;
  const [start, end] = [Math.min(anchorOffset, focusOffset), Math.max(anchorOffset, focusOffset)];
  return { anchor, text, start, end };
}

const readText = ({ textContent }: HTMLAnchorElement) => textContent.replace(/[.,;:!?]+$/, '');

/** The start of a link's URL, as `https://`, if the text shows the same URL, with or without it. */
function findScheme(anchor: HTMLAnchorElement): string | undefined {
  const text = readText(anchor).replace(/\/$/, '');
  const url = anchor.getAttribute('href')?.replace(/\/$/, '') ?? '';
  const scheme = /^[a-z][a-z\d+.-]*:(\/\/)?/i.exec(url)?.[0];
  return text && scheme !== undefined && [text, scheme + text].includes(url) ? scheme : undefined;
}

/** The URL that a text shows, unless it is none, or only a part of one so far. */
function toUrl(text: string, scheme: string): string | undefined {
  if (!text || /\s/.test(text)) return undefined;
  if (text.startsWith(scheme)) return text;
  return text.includes('://') ? matchLink(text)?.normalizedUrl : scheme + text;
}

/** Whether the browser can do what a key does, without leaving an empty link or text beside it. */
function isEditWithinText({ key, ctrlKey, metaKey }: KeyboardEvent, link: LinkSelection): boolean {
  const { text, start, end } = link;
  if (end > start) {
    const isTyped = key.length === 1 && !ctrlKey && !metaKey;
    return end - start < text.length && (isTyped || key === 'Backspace' || key === 'Delete');
  }
  return (key === 'Backspace' && start > 1) || (key === 'Delete' && end < text.length && end > 0);
}

/**
 * Keeps corrections of a link's text in the link, which the core and the browser would put beside it. Where
 * the text is the link's own URL, the link follows it. Install it in front of the core's editing.
 */
export function createLinkTextPlugin(root: HTMLElement): EditorPlugin {
  let detach: (() => void) | undefined;
  let edited: { anchor: HTMLAnchorElement; href: string | null; scheme?: string } | undefined;
  let caret: { text: Text; offset: number } | undefined;

  function beginEdit(): LinkSelection | undefined {
    const link = findInLink(root);
    const href = link?.anchor.getAttribute('href');
    if (!link || href === undefined) edited = undefined;
    else if (edited?.anchor !== link.anchor || edited.href !== href) {
      edited = { anchor: link.anchor, href, scheme: findScheme(link.anchor) };
    }
    return link;
  }

  function belongsToLink(data: string, { text, start, end }: LinkSelection): boolean {
    const isContinued = caret?.text === text && caret.offset === end;
    const isLonger = edited?.scheme !== undefined && end === text.length && urlCharacter.test(data);
    return end > start || isContinued || isLonger;
  }

  function replace({ text, start, end }: LinkSelection, data: string, inputType: string): void {
    text.replaceData(start, end - start, data);
    root.ownerDocument.getSelection()?.collapse(text, start + data.length);
    root.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data }));
  }

  function beforeInput(event: Event): void {
    const link = beginEdit();
    if (!link || !(event instanceof InputEvent) || event.defaultPrevented) return;
    const { inputType, data } = event;
    if (inputType !== 'insertText' || !data?.trim() || !belongsToLink(data, link)) return;
    event.preventDefault();
    replace(link, data, inputType);
  }

  /** Cuts a part of a URL, such as a number, or pastes one into it. All else is the core's. */
  function beforeCutOrPaste(editor: IEditor, event: Event): void {
    const link = beginEdit();
    if (!link?.start || edited?.scheme === undefined || !(event instanceof ClipboardEvent)) return;
    const { text, start, end } = link;
    const isCut = event.type === 'cut';
    const part = isCut ? '' : (event.clipboardData?.getData('text/plain').trim() ?? '');
    if (isCut ? start === end : !urlPart.test(part)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    if (isCut) event.clipboardData?.setData('text/plain', text.data.slice(start, end));
    editor.takeSnapshot();
    replace(link, part, isCut ? 'deleteByCut' : 'insertFromPaste');
    editor.takeSnapshot();
  }

  function afterInput(): void {
    const link = edited && findInLink(root);
    caret = link && { text: link.text, offset: link.end };
    if (edited?.scheme === undefined) return;
    const url = toUrl(readText(edited.anchor), edited.scheme);
    if (!url || url === edited.href) return;
    edited.anchor.setAttribute('href', url);
    edited.href = url;
  }

  return {
    getName: () => 'CorvaneLinkText',
    initialize(editor) {
      detach = editor.attachDomEvent({
        beforeinput: { beforeDispatch: beforeInput },
        input: { capture: true, beforeDispatch: afterInput },
        cut: { capture: true, beforeDispatch: (event) => beforeCutOrPaste(editor, event) },
        paste: { capture: true, beforeDispatch: (event) => beforeCutOrPaste(editor, event) },
      });
    },
    dispose: () => detach?.(),
    onPluginEvent(event) {
      if (event.eventType !== 'keyDown' || event.rawEvent.isComposing) return;
      const link = findInLink(root);
      if (link && isEditWithinText(event.rawEvent, link)) event.handledByEditFeature = true;
    },
  };
}
