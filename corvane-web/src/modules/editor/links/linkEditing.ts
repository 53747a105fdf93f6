import { adjustLinkSelection, insertLink } from 'roosterjs-content-model-api';
import { getSelectedParagraphs, getSelectedSegments } from 'roosterjs-content-model-dom';
import type { IEditor } from 'roosterjs-content-model-types';
import { noteCaret } from '../core/caretOffset.ts';
import type { EditorContext } from '../core/editorContext.ts';

export interface LinkFormValues {
  url: string;
  text: string;
  /** The image that the form was opened for. */
  image?: HTMLImageElement;
}

/** The editable link around an event's target. A non-editable link is one indivisible unit. */
export function findAnchorInEditor(target: EventTarget | null, root: HTMLElement) {
  const anchor = target instanceof Element ? target.closest('a') : null;
  const isEditable =
    anchor && root.contains(anchor) && anchor.getAttribute('contenteditable') !== 'false';
  return isEditable ? anchor : undefined;
}

export function selectLinkTarget(editor: IEditor, anchor: HTMLAnchorElement): boolean {
  if (!editor.getDOMHelper().isNodeInEditor(anchor)) return false;
  editor.focus();
  const image = anchor.querySelector('img');
  const range = anchor.ownerDocument.createRange();
  range.selectNodeContents(anchor);
  editor.setDOMSelection(
    image ? { type: 'image', image } : { type: 'range', range, isReverted: false },
  );
  return true;
}

/**
 * Call it before a command selects the whole link or word under the selection. The returned function selects
 * again what was selected, so that the next letter doesn't replace the rest of them.
 */
export function noteSelection({ editor, root }: Pick<EditorContext, 'editor' | 'root'>) {
  const getSelection = () => {
    const selection = editor.getDOMSelection();
    return selection?.type === 'range' ? selection : undefined;
  };
  const before = getSelection();
  const findStart = before && noteCaret(root, before.range, { isInFront: true });
  const findEnd = before && noteCaret(root, before.range);
  return () => {
    const range = getSelection()?.range;
    const [start, end] = [findStart?.(), findEnd?.()];
    if (!before || !start || !end || !range || range.collapsed) return;
    // A selected line break leads out of the link.
    const isStillThere = [start, end].some((place) =>
      range.isPointInRange(place.startContainer, place.startOffset),
    );
    if (!isStillThere) return;
    if (editor.hasFocus()) {
      start.setEnd(end.startContainer, end.startOffset);
      editor.setDOMSelection({ type: 'range', range: start, isReverted: before.isReverted });
    } else {
      // Selecting would take the focus. The core selects this range when the text has it again.
      range.setStart(start.startContainer, start.startOffset);
      range.setEnd(end.startContainer, end.startOffset);
    }
  };
}

/** A form's field has no line breaks, and the core changes which spaces are non-breaking ones. */
const asFieldText = (text: string) => text.replaceAll(/\s+/g, ' ');

function readSelected(editor: IEditor): LinkFormValues & { lineCount: number } {
  const values = { url: '', text: '', lineCount: 0 };
  editor.formatContentModel((model) => {
    for (const segment of getSelectedSegments(model, false)) {
      values.url ||= segment.link?.format.href ?? '';
      if (segment.segmentType === 'Text') values.text += segment.text;
    }
    values.lineCount = getSelectedParagraphs(model).length;
    return false;
  });
  values.text = asFieldText(values.text);
  return values;
}

/** Widens the selection to the link under it, and returns what the link form starts with. */
export function readLinkFormValues(editor: IEditor): LinkFormValues {
  editor.focus();
  const selection = editor.getDOMSelection();
  if (selection?.type === 'image') {
    const { image } = selection;
    return { url: image.closest('a')?.getAttribute('href') ?? '', text: '', image };
  }
  // The core would look for one link in all lines, and fail if it doesn't find any in the second.
  const { lineCount, ...lines } = readSelected(editor);
  if (lineCount > 1) return lines;
  const isCaret = selection?.type === 'range' && selection.range.collapsed;
  const [text, url] = adjustLinkSelection(editor);
  // Of a word around the caret that is partly bold, the core mixes up the letters.
  const word = isCaret && editor.getDOMSelection();
  const shown = word && word.type === 'range' ? word.range.toString() : text;
  return { url: url ?? '', text: asFieldText(shown) };
}

/** Like the core's `insertLink`, but keeps the URL as typed instead of guessing a protocol. */
export function insertLinkWithInputUrl(
  editor: IEditor,
  url: string,
  text: string,
  target?: string,
) {
  const isSameText = readSelected(editor).text === asFieldText(text);
  const replacesCells = editor.getDOMSelection()?.type === 'table' && !isSameText;
  const formatContentModel: IEditor['formatContentModel'] = (formatter, options, ...rest) =>
    editor.formatContentModel(
      (model, context) => {
        if (!formatter(model, context)) return false;
        for (const { link } of getSelectedSegments(model, false, true)) {
          if (link) link.format.href = url;
        }
        return true;
      },
      {
        ...options,
        ...(replacesCells && { apiName: 'replaceByLink' }),
        // A new text link is no longer selected, so it is found through the change data.
        onNodeCreated(model, node) {
          options?.onNodeCreated?.(model, node);
          const isNewLink =
            node instanceof HTMLAnchorElement && node === options?.getChangeData?.();
          if (isNewLink && 'format' in model && model.format && 'href' in model.format) {
            model.format.href = url;
            node.setAttribute('href', url);
          }
        },
      },
      ...rest,
    );
  const proxy = new Proxy(editor, {
    get: (real, key) =>
      key === 'formatContentModel' ? formatContentModel : Reflect.get(real, key),
  });
  insertLink(proxy, url, undefined, isSameText ? undefined : text, target);
}

/** Publishes the link that the user clicked, until the next key, click or edit. */
export function trackClickedLink(context: EditorContext): void {
  const { root, signal } = context;
  const onClick = (event: MouseEvent) => {
    // A link inside a non-editable block would navigate the page.
    if (event.target instanceof Element && event.target.closest('a')) event.preventDefault();
    const anchor = findAnchorInEditor(event.target, root);
    // The browser ends a selection that is clicked only after the click.
    setTimeout(() => {
      const isPlainClick = root.ownerDocument.getSelection()?.isCollapsed;
      if (signal.aborted) return;
      const isLink = isPlainClick && anchor?.hasAttribute('href');
      context.updateView({ clickedLink: isLink ? anchor : undefined });
    });
  };
  root.addEventListener('click', onClick, { signal });
  context.onPluginEvent(({ eventType }) => {
    if (eventType === 'keyDown' || eventType === 'mouseDown' || eventType === 'contentChanged') {
      context.updateView({ clickedLink: undefined });
    }
  });
}
