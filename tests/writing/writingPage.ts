import type { DOMSelection, IEditor } from 'roosterjs-content-model-types';
import { readHtml, readText, type Writing } from './readWriting.ts';

declare global {
  var editorInstance: { editor: IEditor };
  var readWriting: () => Writing;
  var readMail: typeof readHtml;
  /** The body with which a received mail is edited as new. */
  var makeEditable: (html: string) => string;
  /** Where on the screen a caret in the text stands, which is scrolled into view. */
  var findPoint: (offset: number) => { x: number; y: number } | undefined;
  /** Where a button or option is, once it is shown. */
  var waitForControl: (name: string) => Promise<{ x: number; y: number } | undefined>;
  /** A panel that closes still covers the text for a moment. */
  var waitForClosedPanels: () => Promise<void>;
  var waitForFrame: () => Promise<void>;
  /** The clipboard is read in the background. */
  var waitForPaste: () => Promise<void>;
}

const getRoot = () => editorHandle.getRoot();

const isInCell = (node: Node) =>
  Boolean((node instanceof Element ? node : node.parentElement)?.closest('td, th'));

function listBoundaries(selection: DOMSelection | null) {
  if (selection?.type === 'range') {
    const { startContainer, startOffset, endContainer, endOffset } = selection.range;
    return [
      { node: startContainer, offset: startOffset },
      { node: endContainer, offset: endOffset },
    ];
  }
  if (selection?.type === 'image') {
    const parent = selection.image.parentNode;
    if (!parent) return [];
    const offset = [...parent.childNodes].indexOf(selection.image);
    return [
      { node: parent, offset },
      { node: parent, offset: offset + 1 },
    ];
  }
  if (selection?.type === 'table') {
    const { table, firstRow, lastRow, firstColumn, lastColumn } = selection;
    return [...table.rows]
      .slice(firstRow, lastRow + 1)
      .flatMap((row) => [...row.cells].slice(firstColumn, lastColumn + 1))
      .flatMap((cell) => [
        { node: cell, offset: 0 },
        { node: cell, offset: cell.childNodes.length },
      ]);
  }
  return [];
}

/** Makes the functions above callable from outside of the page. */
export function exposeWriting(): void {
  const subject = document.createElement('input');
  subject.ariaLabel = 'Subject';
  document.body.prepend(subject);
  // As on the page of a mail.
  document.body.dataset.composeId = 'written';

  globalThis.readWriting = () => {
    const selection = editorInstance.editor.getDOMSelection();
    const boundaryPlaces = listBoundaries(selection);
    const { text, parts, boundaries } = readText(getRoot(), boundaryPlaces);
    const selected: Writing['selected'] = [];
    for (let id = 0; id < boundaryPlaces.length; id += 2) {
      const start = boundaries[id] ?? 0;
      selected.push([start, boundaries[id + 1] ?? start]);
    }
    const isAroundCells =
      selection?.type === 'range' &&
      !isInCell(selection.range.startContainer) &&
      !isInCell(selection.range.endContainer);
    const hasSelectedCells = selection?.type === 'table';
    const hasFocus = getRoot().contains(document.activeElement);
    return { text, parts, selected, isAroundCells, hasSelectedCells, hasFocus };
  };

  globalThis.readMail = readHtml;

  globalThis.findPoint = (offset) => {
    const { places } = readText(getRoot(), []);
    const next = places[offset];
    const isAtEnd = !next;
    const place = next ?? places[offset - 1];
    if (!place) return undefined;
    const range = new Range();
    if (place.offset < 0) range.selectNode(place.node);
    else {
      range.setStart(place.node, place.offset);
      range.setEnd(
        place.node,
        Math.min(place.offset + 1, place.node.childNodes.length || Infinity),
      );
    }
    const element = place.node instanceof Element ? place.node : place.node.parentElement;
    element?.scrollIntoView({ block: 'nearest' });
    const rect = range.getClientRects()[0] ?? range.getBoundingClientRect();
    const x = isAtEnd ? rect.right + 1 : rect.left + Math.min(1, rect.width / 4);
    return { x, y: rect.top + rect.height / 2 };
  };

  globalThis.waitForFrame = () =>
    new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));

  const findControl = (name: string) =>
    [...document.querySelectorAll<HTMLElement>('button, [role="option"]')].find((control) => {
      const label = control.getAttribute('aria-label');
      return label ? label === name : control.textContent.startsWith(name);
    });

  globalThis.waitForControl = async (name) => {
    const end = performance.now() + 1000;
    let last: DOMRect | undefined;
    while (performance.now() < end) {
      await waitForFrame();
      const control = findControl(name);
      if (control?.matches(':disabled')) return undefined;
      const rect = control?.getBoundingClientRect();
      if (rect && rect.x === last?.x && rect.y === last.y) {
        return { x: rect.x + rect.width / 2, y: rect.y + rect.height / 2 };
      }
      last = rect;
    }
    return undefined;
  };

  globalThis.waitForClosedPanels = async () => {
    const isOpen = () =>
      [...document.querySelectorAll('[data-panel]')].some((panel) => panel.checkVisibility());
    const end = performance.now() + 1000;
    while (performance.now() < end && isOpen()) await waitForFrame();
  };

  globalThis.waitForPaste = async () => {
    const root = getRoot();
    const { textContent } = root;
    const end = performance.now() + 300;
    while (performance.now() < end && root.textContent === textContent) await waitForFrame();
  };
}
