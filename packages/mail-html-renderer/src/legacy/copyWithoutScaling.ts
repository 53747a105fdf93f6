import { asElement } from '../frame/eventTargets.ts';
import { previewButtonClass } from './previewButton.ts';
import { scaleWrapClass } from './scaling/analyseBody.ts';
import {
  clearNodeScale,
  declaredWidthAttribute,
  holderClass,
  restoreBlockWidths,
  scaledAttribute,
} from './scaling/fixWidths.ts';

const scaledParts = `.${holderClass}, [${declaredWidthAttribute}]`;
const tableParts = 'table, thead, tbody, tfoot, tr';

/** Takes out of a copy of the body what the scaling has added to it. */
function removeScaling(copy: HTMLElement): void {
  for (const button of copy.querySelectorAll(`.${previewButtonClass}`)) button.remove();
  for (const scaled of copy.querySelectorAll<HTMLElement>(`[${scaledAttribute}]`)) {
    clearNodeScale(scaled);
    scaled.style.marginBottom = '';
  }
  for (const wrap of copy.querySelectorAll<HTMLTableElement>(`.${scaleWrapClass}`)) {
    wrap.replaceWith(...(wrap.rows[0]?.cells[0]?.childNodes ?? []));
  }
  for (const holder of copy.querySelectorAll(`.${holderClass}`)) {
    holder.replaceWith(...holder.childNodes);
  }
  restoreBlockWidths(copy);
  for (const block of copy.querySelectorAll(`[${declaredWidthAttribute}]`)) {
    block.removeAttribute(declaredWidthAttribute);
  }
}

/**
 * Lets the browser copy the selection as its author wrote it. It copies what is selected after this
 * event, with its computed styles, so for that moment a copy without the scaling is selected.
 */
export function copyWithoutScaling(event: ClipboardEvent, { body }: Document): void {
  const { ownerDocument } = body;
  const selection = ownerDocument.getSelection();
  if (event.defaultPrevented || !selection || selection.isCollapsed) return;
  if (!body.querySelector(scaledParts)) return;
  const range = selection.getRangeAt(0).cloneRange();
  const common = range.commonAncestorContainer;
  let parent = asElement(common) ?? common.parentElement ?? body;
  let content: Node = range.cloneContents();
  // Rows mean nothing without their table.
  while (parent.matches(tableParts) && parent.parentElement) {
    const shell = parent.cloneNode();
    shell.appendChild(content);
    content = shell;
    parent = parent.parentElement;
  }
  const copy = ownerDocument.createElement('div');
  copy.append(content);
  removeScaling(copy);
  copy.style.cssText = 'position: absolute; left: -99999px; height: 0; overflow: clip';
  parent.append(copy);
  selection.selectAllChildren(copy);
  setTimeout(() => {
    copy.remove();
    selection.removeAllRanges();
    selection.addRange(range);
  });
}
