import type { OnTableEditorCreatedCallback } from 'roosterjs-content-model-plugins';

/** How far behind the end of a line users click to write on there. */
const lineEndReach = 32;

/** The core places its handles before it shows them. */
function readPlace({ style }: HTMLElement) {
  const [left = 0, top = 0, width = 0, height = 0] = [
    style.left,
    style.top,
    style.width,
    style.height,
  ].map(Number.parseFloat);
  return { left, top, right: left + width, bottom: top + height };
}

function coversText(root: HTMLElement, handle: HTMLElement): boolean {
  const { left, top, right, bottom } = readPlace(handle);
  const doc = root.ownerDocument;
  return [left, right].some((x) => {
    const line = doc
      .elementsFromPoint(x, (top + bottom) / 2)
      .find((element) => element !== root && root.contains(element));
    // A box around lines has no text of its own there.
    if (!line || line.querySelector('div, p, table, li')) return false;
    const range = doc.createRange();
    range.selectNodeContents(line);
    return [...range.getClientRects()].some(
      (text) =>
        text.left < right &&
        text.right + lineEndReach > left &&
        text.top < bottom &&
        text.bottom > top,
    );
  });
}

/**
 * Hides the handles of a table that lie over the text above or below it. A click there would select a
 * column, whose text the next key replaces, or insert another.
 */
export const createHandleFilter =
  (root: HTMLElement): OnTableEditorCreatedCallback =>
  (feature, handle) => {
    // Those between cells can only be dragged.
    if (feature !== 'CellResizer' && coversText(root, handle)) handle.style.display = 'none';
    return () => undefined;
  };
