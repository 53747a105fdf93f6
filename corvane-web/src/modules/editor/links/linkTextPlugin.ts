import type { EditorPlugin, IEditor } from 'roosterjs-content-model-types';
import { findInLine, findNeighbours } from '../core/editingKeysPlugin.ts';
import { isElement, isText } from '../core/nodeTypes.ts';
import { getDropInsertPoint } from '../images/imageOperations.ts';
import { findAnchorInEditor } from './linkEditing.ts';

type Neighbour = Node | null | undefined;

interface LinkSelection {
  text: Text;
  start: number;
  end: number;
}

/** Whether the text says itself where it leads: a URL, an email address, or a phone number. */
function showsAddress({ textContent: text, protocol, hostname }: HTMLAnchorElement): boolean {
  if (/:\/\/|@|^\s*www\./i.test(text)) return true;
  // Names of files have dots, too, and dates look like numbers.
  if (protocol === 'tel:') return /\d/.test(text);
  const host = hostname.replace(/^www\./, '');
  return host !== '' && text.toLowerCase().includes(host);
}

/** What continues a URL. Punctuation more often ends the sentence. */
const urlCharacter = /^[\w/#%&=+~-]/;

function findLink(root: HTMLElement, node: Neighbour) {
  const anchor = findAnchorInEditor(isElement(node) ? node : (node?.parentElement ?? null), root);
  return anchor?.hasAttribute('href') ? anchor : undefined;
}

/** The selection, if it is within one text of a link. */
function findInLink(root: HTMLElement): LinkSelection | undefined {
  const selection = root.ownerDocument.getSelection();
  const text = selection?.anchorNode;
  if (!selection || !isText(text) || selection.focusNode !== text) return undefined;
  if (!findLink(root, text)) return undefined;
  const { anchorOffset, focusOffset } = selection;
  return {
    text,
    start: Math.min(anchorOffset, focusOffset),
    end: Math.max(anchorOffset, focusOffset),
  };
}

/** The first and the last node that a range has a part of. */
function findEnds(range: Range): Neighbour[] {
  const end = range.cloneRange();
  end.collapse();
  return [findNeighbours(range).after, findNeighbours(end).before];
}

/** What Backspace or Delete removes a part of. With Ctrl, it also takes the spaces before a word. */
function findDeleted(caret: Range, { key, ctrlKey, metaKey, altKey }: KeyboardEvent): Neighbour {
  const isForward = key === 'Delete';
  const { startContainer, startOffset } = caret;
  const { before, after } = findNeighbours(caret);
  const node = isForward ? after : before;
  if (!isText(node) || !(ctrlKey || metaKey || altKey)) return node;
  const offset = node === startContainer ? startOffset : isForward ? 0 : node.length;
  const text = isForward ? node.data.slice(offset) : node.data.slice(0, offset);
  return /[\p{L}\p{N}]/u.test(text) ? node : findInLine(node, isForward);
}

/** Whether the browser can do what a key does, without leaving an empty link or text beside it. */
function isEditWithinText({ key, ctrlKey, metaKey }: KeyboardEvent, link: LinkSelection): boolean {
  const { text, start, end } = link;
  if (end > start) {
    const isTyped = key.length === 1 && !ctrlKey && !metaKey;
    // Without the first letters, the caret goes to a text before the link. The core, which looks for a change
    // there, would bring them back with the next edit.
    const staysInLink = start > 0 || !isText(findInLine(text, false));
    const isDeleted = staysInLink && (key === 'Backspace' || key === 'Delete');
    return end - start < text.length && (isTyped || isDeleted);
  }
  return (key === 'Backspace' && start > 1) || (key === 'Delete' && end < text.length && end > 0);
}

/**
 * Takes off a link that shows an address before an edit changes that, as it would lead elsewhere than it
 * says. Corrections of other texts stay in the link, where the core and the browser would put them beside
 * it. Install it in front of the core's editing.
 */
export function createLinkTextPlugin(root: HTMLElement): EditorPlugin {
  let editor: IEditor | undefined;
  let detach: (() => void) | undefined;
  let caret: { text: Text; offset: number } | undefined;

  /** Without its URL, a link is plain text. The text, the caret and a composition stay as they are. */
  function unlink(...nodes: Neighbour[]): void {
    const links = nodes.map((node) => findLink(root, node));
    const shown = links.filter((link) => link && showsAddress(link));
    if (shown.length === 0) return;
    editor?.takeSnapshot();
    for (const link of shown) link?.removeAttribute('href');
  }

  /** Before text in a range is replaced. Behind a URL, only what continues it changes the link. */
  function beforeChange(range: Range, inserted: string): void {
    const { before, after } = findNeighbours(range);
    const isWithin = findLink(root, before) === findLink(root, after);
    if (!range.collapsed) unlink(...findEnds(range));
    else if (isWithin || urlCharacter.test(inserted)) unlink(before);
  }

  function readRange(): Range | undefined {
    const selection = editor?.getDOMSelection();
    return selection?.type === 'range' ? selection.range : undefined;
  }

  function beforeInput(event: Event): void {
    if (!(event instanceof InputEvent) || event.defaultPrevented) return;
    const { inputType, data } = event;
    const [target] = event.getTargetRanges();
    if (target && /^(insert|delete)/.test(inputType)) {
      const range = root.ownerDocument.createRange();
      range.setStart(target.startContainer, target.startOffset);
      range.setEnd(target.endContainer, target.endOffset);
      // An input method begins with other letters than it ends with.
      beforeChange(range, inputType === 'insertCompositionText' ? '' : (data ?? ''));
    }
    const link = findInLink(root);
    if (!link || inputType !== 'insertText' || !data?.trim()) return;
    const { text, start, end } = link;
    if (start === end && (caret?.text !== text || caret.offset !== end)) return;
    event.preventDefault();
    text.replaceData(start, end - start, data);
    root.ownerDocument.getSelection()?.collapse(text, start + data.length);
    root.dispatchEvent(new InputEvent('input', { bubbles: true, inputType, data }));
  }

  /** Before the selected text is cut or dragged away. A link that is taken whole stays one. */
  function beforeTaking(): void {
    const range = readRange();
    if (!range || range.collapsed) return;
    const taken = range.toString();
    const isPart = (node: Neighbour) => !taken.includes(findLink(root, node)?.textContent ?? '');
    unlink(...findEnds(range).filter(isPart));
  }

  function beforePaste(event: Event): void {
    const range = readRange();
    if (!range || !(event instanceof ClipboardEvent)) return;
    beforeChange(range, event.clipboardData?.getData('text/plain') ?? '');
  }

  function beforeDrop(event: DragEvent): void {
    const point = editor && getDropInsertPoint(editor, event);
    if (!point) return;
    beforeTaking();
    const range = root.ownerDocument.createRange();
    range.setStart(point.node, point.offset);
    beforeChange(range, event.dataTransfer?.getData('text/plain') ?? '');
  }

  return {
    getName: () => 'CorvaneLinkText',
    initialize(instance) {
      editor = instance;
      detach = instance.attachDomEvent({
        beforeinput: { beforeDispatch: beforeInput },
        input: {
          capture: true,
          beforeDispatch() {
            const link = findInLink(root);
            caret = link && { text: link.text, offset: link.end };
          },
        },
        cut: { capture: true, beforeDispatch: beforeTaking },
        paste: { capture: true, beforeDispatch: beforePaste },
      });
    },
    dispose() {
      detach?.();
      editor = undefined;
    },
    onPluginEvent(event) {
      if (event.eventType === 'beforeDrop') beforeDrop(event.rawEvent);
      if (event.eventType !== 'keyDown') return;
      const { rawEvent } = event;
      if (rawEvent.isComposing || rawEvent.defaultPrevented) return;
      const { key, ctrlKey, metaKey, altKey } = rawEvent;
      const range = readRange();
      const isDeletion = key === 'Backspace' || key === 'Delete';
      // AltGr, which types characters, counts as both on Windows.
      const isTyped = (key.length === 1 || key === 'Enter') && ctrlKey === altKey && !metaKey;
      if (range?.collapsed && isDeletion) unlink(findDeleted(range, rawEvent));
      else if (range && (isDeletion || isTyped)) beforeChange(range, '');
      const link = findInLink(root);
      if (link && isEditWithinText(rawEvent, link)) event.handledByEditFeature = true;
    },
  };
}
