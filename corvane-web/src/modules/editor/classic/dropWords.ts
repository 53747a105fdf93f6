import { findLine, isElement, isText, lineSelector } from '../core/nodeTypes.ts';
import { pasteDropped } from '../core/pasteDropped.ts';

/**
 * The browser joins the lines that a selection begins and ends in, and then looks for the place of the drop.
 * It doesn't find one in the second line or on a mention, and the dragged text would be gone.
 */
const wouldLose = (lines: Range, place: Range, target: EventTarget | null) =>
  findLine(lines.endContainer)?.contains(place.startContainer) ||
  (isElement(target) && target.matches('input'));

/** What a drag moves: the selection, or the picture under the pointer if that isn't selected. */
function findDragged(doc: Document, target: EventTarget | null): Range | undefined {
  const selection = doc.getSelection();
  if (isElement(target) && target.matches('img') && !selection?.containsNode(target)) {
    const picture = doc.createRange();
    picture.selectNode(target);
    return picture;
  }
  return selection?.isCollapsed === false ? selection.getRangeAt(0).cloneRange() : undefined;
}

const getElement = (node: Node) => (isElement(node) ? node : node.parentElement);

/** A picture can stand in an element that is no line, such as `<center>`. */
function findHolder(node: Node): Element | null {
  const line = findLine(node);
  if (line) return line;
  let element = getElement(node);
  while (element && /^inline/.test(getComputedStyle(element).display)) {
    element = element.parentElement;
  }
  return element;
}

/** Takes the words out of their line, or copies them, with the links and the formatting around them. */
function takeWords(
  words: Range,
  { line, place, isCopy }: { line: Element; place: Range; isCopy: boolean },
): DocumentFragment {
  let around = getElement(words.commonAncestorContainer);
  const taken = isCopy ? words.cloneContents() : words.extractContents();
  while (around && around !== line) {
    const outer: HTMLElement | null = around.parentElement;
    if (!around.contains(place.startContainer)) {
      const copy = around.cloneNode(false) as Element;
      copy.append(...taken.childNodes);
      taken.append(copy);
    }
    if (!around.textContent && !around.querySelector('img, input, br')) around.remove();
    around = outer;
  }
  return taken;
}

/**
 * Keeps the spaces around dropped words where ordinary ones don't show: at the start and end of a line, and
 * beside another one.
 */
function keepOuterSpaces(words: DocumentFragment, place: Range): void {
  const line = findLine(place.startContainer);
  if (!line) return;
  const rest = place.cloneRange();
  rest.setStart(line, 0);
  const isHiddenAtStart = /^\s*$|[ \t\r\n]$/.test(rest.toString());
  rest.selectNodeContents(line);
  rest.setStart(place.endContainer, place.endOffset);
  const isHiddenAtEnd = /^\s*$|^[ \t\r\n]/.test(rest.toString());
  let [first, last]: (Node | null)[] = [words.firstChild, words.lastChild];
  while (first?.firstChild) first = first.firstChild;
  while (last?.lastChild) last = last.lastChild;
  if (isHiddenAtStart && isText(first)) first.data = first.data.replace(/^ /, '\u00a0');
  if (isHiddenAtEnd && isText(last)) last.data = last.data.replace(/ $/, '\u00a0');
}

/**
 * Drops words and pictures into the line under the pointer, where the browser would break a line of a
 * quote, and offer a picture as a new file. Several lines are left to the browser. `edit` runs the change
 * as one step of the undo history.
 */
export function moveDroppedWords(body: HTMLElement, edit: (change: () => void) => void): void {
  const doc = body.ownerDocument;
  let dragged: Range | undefined;

  body.addEventListener('dragstart', ({ target }) => {
    dragged = findDragged(doc, target);
    // The drop may replace the dragged node, and the end of the drag with it.
    target?.addEventListener('dragend', () => (dragged = undefined), { once: true });
  });

  body.addEventListener(
    'drop',
    (event) => {
      const words = dragged;
      dragged = undefined;
      const place = doc.caretRangeFromPoint(event.clientX, event.clientY);
      if (!place || !body.contains(place.startContainer)) return;
      if (!words) {
        pasteDropped(event, () => {
          body.focus({ preventScroll: true });
          doc.getSelection()?.collapse(place.startContainer, place.startOffset);
        });
        return;
      }
      const line = findHolder(words.startContainer);
      const isWithinLine =
        line &&
        line === findHolder(words.endContainer) &&
        !words.cloneContents().querySelector(lineSelector);
      if (!isWithinLine && !wouldLose(words, place, event.target)) return;
      event.preventDefault();
      event.stopPropagation();
      if (!isWithinLine || words.isPointInRange(place.startContainer, place.startOffset)) return;
      const isCopy = event.ctrlKey || event.altKey;
      edit(() => {
        const content = takeWords(words, { line, place, isCopy });
        if (!line.hasChildNodes() || line.textContent === '') line.append(doc.createElement('br'));
        keepOuterSpaces(content, place);
        place.insertNode(content);
        const selection = doc.getSelection();
        selection?.removeAllRanges();
        selection?.addRange(place);
      });
    },
    true,
  );
}
