/*
 * Decides whether a paste can be offered in another form, and where the menu for it goes. The
 * clipboard data is checked and its plain text adjusted in place. The position comes from the most
 * exact rectangle available near the caret, converted from viewport coordinates to those of the
 * scrolled area.
 */
import type { ClipboardData } from 'roosterjs-content-model-types';

const pasteMenuMinWidth = 320;
/**
 * The placement reckons with this height and the width above instead of measuring the menu.
 */
const pasteMenuHeight = 36;
const caretDistance = 6;

function isClipboardData(data: unknown): data is ClipboardData & { rawHtml: string } {
  if (typeof data !== 'object' || data === null) return false;
  const { types, text, rawHtml }: Partial<Record<string, unknown>> = { ...data };
  const hasHtml = Array.isArray(types) && types.includes('text/html');
  return hasHtml && typeof text === 'string' && typeof rawHtml === 'string' && rawHtml !== '';
}

/** The paste's data when it can be pasted in another way too, with a usable plain text. */
export function prepareClipboardDataForPasteOption(data: unknown, doc: Document) {
  if (!isClipboardData(data)) return undefined;
  // Content parsed into a template stays inert: its scripts don't run and its images don't load.
  const template = doc.createElement('template');
  template.innerHTML = data.rawHtml;
  if (data.text.trim() === '') {
    for (const hidden of template.content.querySelectorAll('style, script')) hidden.remove();
    data.text = template.content.textContent.trim();
  } else if (template.content.querySelector('table')) {
    // Online documents write a line of tabs for every empty row.
    data.text = data.text.replace(/^\t+(?:\r?\n|$)/gm, '');
  }
  // Returns the same object, so a later paste works with the adjusted text.
  return data.text.trim() ? data : undefined;
}

function lastRectOf(range: Range): DOMRect | undefined {
  // A range over several lines has a rectangle for each, and the last one is where it ends.
  const rect = [...range.getClientRects()].at(-1);
  return rect && rect.height > 0 ? rect : undefined;
}

export function getRangePositionRect(range: Range): DOMRect | undefined {
  const rect = lastRectOf(range) ?? range.getBoundingClientRect();
  if (rect.height > 0) return rect;
  // A caret may have no height of its own. The character before it is measured instead, and its
  // right edge becomes a rectangle of zero width.
  if (!range.collapsed || range.startOffset === 0) return undefined;
  const previous = range.cloneRange();
  previous.setStart(range.startContainer, range.startOffset - 1);
  const before = lastRectOf(previous);
  return before && new DOMRect(before.right, before.top, 0, before.height);
}

function getSelectedRange(root: HTMLElement): Range | undefined {
  const selection = root.ownerDocument.getSelection();
  return selection?.rangeCount ? selection.getRangeAt(0) : undefined;
}

export function getCursorContainerRect(root: HTMLElement): DOMRect | undefined {
  const node = getSelectedRange(root)?.startContainer;
  const element = node instanceof Element ? node : node?.parentElement;
  // The root is refused because its box says nothing about the caret's line.
  if (!element || element === root || !root.contains(element)) return undefined;
  const rect = element.getBoundingClientRect();
  return rect.height > 0 ? rect : undefined;
}

/** Below the caret, or above it when there is no room; in the area's content coordinates. */
export function getPasteOptionPosition(area: HTMLElement, root: HTMLElement, knownRange?: Range) {
  const selected = getSelectedRange(root);
  const anchor =
    (knownRange && getRangePositionRect(knownRange)) ??
    (selected && getRangePositionRect(selected)) ??
    getCursorContainerRect(root) ??
    root.getBoundingClientRect();
  const areaRect = area.getBoundingClientRect();
  const left = anchor.left - areaRect.left + area.scrollLeft;
  const below = anchor.bottom - areaRect.top + area.scrollTop + caretDistance;
  const above = anchor.top - areaRect.top + area.scrollTop - caretDistance - pasteMenuHeight;
  // In an unscrolled area 400 high at the viewport's top, an anchor from 370 to 390 gives 396
  // below; 432 exceeds 400, so the menu goes to 328.
  const fitsBelow = below + pasteMenuHeight <= area.scrollTop + area.clientHeight;
  return {
    left: Math.max(0, Math.min(left, area.scrollWidth - pasteMenuMinWidth)),
    top: Math.max(0, fitsBelow ? below : above),
  };
}
