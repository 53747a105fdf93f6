import {
  type Document,
  isNodeSelected,
  keyUtils,
  Path,
  type Selection,
} from '../../model/index.ts';
import { isRectOnSameLineOfRect, type PlainRect, toPlainRect } from '../dom/geometry.ts';
import { findTextNodeAtOffset, getTextContentLength } from '../dom/lookups.ts';
import { createRange } from '../dom/points.ts';
import { mergeRects } from '../dom/rows.ts';
import { Selector } from '../dom/Selector.ts';

/** A box that is painted as selected. */
export interface PaintedRect extends PlainRect {
  /** Its line is at least as high. */
  lineHeight?: number;
  /** Boxes with different ones never share a line. */
  lineId?: string;
}

export interface LineExtent {
  top: number;
  bottom: number;
}

/** The vertical band in which the lines are evened out together. */
export interface GapGroup extends LineExtent {
  label: string;
  lineHeight?: number;
}

export interface BlockRects {
  key: string;
  rects: readonly PlainRect[];
}

export interface TraverseContext {
  scrollableKey: string;
  gapGroup: GapGroup;
}

export type RectGroups = Map<string, Map<GapGroup, PaintedRect[]>>;

export const DefaultGapLabel = 'default';
export const GlobalGroupKey = 'global';

const createDefaultGapGroup = (): GapGroup => ({
  label: DefaultGapLabel,
  lineHeight: 0,
  top: Number.NEGATIVE_INFINITY,
  bottom: Number.POSITIVE_INFINITY,
});

type Extended = PlainRect | LineExtent;
const toExtent = (rect: Extended): LineExtent =>
  'height' in rect ? { top: rect.top, bottom: rect.top + rect.height } : rect;

/** Whether two boxes, or a box and a line, are on the same line. */
export function isOverlapped(a: Extended, b: Extended): boolean {
  const [one, other] = [toExtent(a), toExtent(b)];
  return isRectOnSameLineOfRect(
    { ...one, height: one.bottom - one.top },
    { ...other, height: other.bottom - other.top },
  );
}

function getLineSizeWithLineHeight({ top, height, lineHeight = 0 }: PaintedRect): LineExtent {
  const extra = Math.max(lineHeight - height, 0) / 2;
  return { top: top - extra, bottom: top + height + extra };
}

const getMaxLineSize = (a: LineExtent, b: LineExtent): LineExtent => ({
  top: Math.min(a.top, b.top),
  bottom: Math.max(a.bottom, b.bottom),
});

/** The boxes of the selected part of a leaf. */
export function getRectsFromLeaf(
  leaf: Element,
  selection: Selection,
  document: Document,
): DOMRect[] {
  const { start, end } = selection.convertToTextPoints(document);
  const { key, offset: leafStart } = keyUtils.parse(leaf.getAttribute(Selector.key) ?? '');
  if (!leaf.firstChild || !document.isNodeInRange(key, selection)) return [];
  const length = getTextContentLength(leaf);
  const from = start.key === key ? start.offset - leafStart : 0;
  const to = end.key === key ? end.offset - leafStart : length;
  if (from > length || to < 0) return [];
  if (from <= 0 && to >= length) return [...leaf.getClientRects()];
  const first = findTextNodeAtOffset(leaf, Math.max(from, 0));
  const last = findTextNodeAtOffset(leaf, Math.min(to, length));
  return [...((first && last && createRange(...first, ...last)?.getClientRects()) ?? [])];
}

export function splitRectsIntoLines(
  rects: readonly PaintedRect[],
): [lines: PaintedRect[][], extents: LineExtent[]] {
  const lines: PaintedRect[][] = [];
  const extents: LineExtent[] = [];
  const sorted = rects
    .filter(({ width }) => width > 0)
    .sort((a, b) => a.top - b.top || a.left - b.left);
  for (const rect of sorted) {
    const size = getLineSizeWithLineHeight(rect);
    const [line, extent] = [lines.at(-1), extents.at(-1)];
    if (line && extent && isOverlapped(rect, extent) && line[0]?.lineId === rect.lineId) {
      line.push(rect);
      extents[extents.length - 1] = getMaxLineSize(extent, size);
    } else {
      lines.push([rect]);
      extents.push(size);
    }
  }
  return [lines, extents];
}

/** Lines that overlap meet in the middle. */
export function adjustWithoutOverlaps(
  lines: readonly (readonly PaintedRect[])[],
  extents: readonly LineExtent[],
): LineExtent[] {
  const adjusted: LineExtent[] = [];
  for (const [index, { top, bottom }] of extents.entries()) {
    const lineHeights = lines[index]?.map(({ lineHeight = 0 }) => lineHeight) ?? [];
    const half = Math.max(bottom - top, ...lineHeights) / 2;
    const middle = (top + bottom) / 2;
    const extent = { top: middle - half, bottom: middle + half };
    const previous = adjusted.at(-1);
    if (previous && extent.top < previous.bottom) {
      const border = (extent.top + previous.bottom) / 2;
      previous.bottom = border;
      extent.top = border;
    }
    adjusted.push(extent);
  }
  return adjusted;
}

/** What stands on the first and last line outside the selection makes them as high as they are. */
export function adjustRectsByStartEnd(
  extents: readonly LineExtent[],
  rects: readonly PlainRect[],
): LineExtent[] {
  const [, blockLines] = splitRectsIntoLines(rects);
  const cover = (extent: LineExtent, line: LineExtent | undefined) =>
    line ? getMaxLineSize(extent, line) : extent;
  return extents.map((extent, index) => {
    const overlaps = (line: LineExtent) => isOverlapped(line, extent);
    if (index === 0) return cover(extent, blockLines.find(overlaps));
    const isLast = index === extents.length - 1;
    return isLast ? cover(extent, blockLines.findLast(overlaps)) : extent;
  });
}

export function extendToFillLine(
  line: readonly PaintedRect[],
  extent: LineExtent,
  group: GapGroup,
): PlainRect[] {
  const top = Math.max(extent.top, group.top);
  const height = Math.min(extent.bottom, group.bottom) - top;
  return line.map(({ left, width }) => ({ left, top, width, height }));
}

/** Makes the boxes of a group as high as their lines, without gaps or overlaps. */
export function antiAliasingRects(
  rects: readonly PaintedRect[],
  group: GapGroup,
  start: BlockRects | null,
  end: BlockRects | null,
): PlainRect[] {
  const [lines, extents] = splitRectsIntoLines(rects);
  const edge = [start, end].find((block) => block?.key === group.label);
  const corrected = edge ? adjustRectsByStartEnd(extents, edge.rects) : extents;
  const adjusted = adjustWithoutOverlaps(lines, corrected);
  return lines.flatMap((line, index) =>
    mergeRects(extendToFillLine(line, adjusted[index] ?? { top: 0, bottom: 0 }, group)),
  );
}

/** A picture that holds an end of the selection counts as selected whole; no other element does. */
export function isFullyContained(
  key: string,
  isVoid: boolean,
  selection: Selection,
  document: Document,
): boolean {
  const { start, end } = selection.sort(document);
  const [path, startPath, endPath] = [
    document.getPath(key),
    start.getPathIn(document),
    end.getPathIn(document),
  ];
  if (!path || !startPath || !endPath) return false;
  if (Path.isAncestor(path, startPath) || Path.isAncestor(path, endPath)) return isVoid;
  return (
    document.isNodeInRange(key, selection) &&
    isNodeSelected(document, document.getNode(key), selection)
  );
}

const isTrue = (element: Element, attribute: string) => element.getAttribute(attribute) === 'true';

const isFloating = (element: Element) => {
  const { cssFloat } = getComputedStyle(element);
  return cssFloat === 'left' || cssFloat === 'right';
};

/** A paragraph, or a floating picture, has lines of its own. */
export function getGapGroup(element: Element, zoom = 1): GapGroup | null {
  const isBlock = isTrue(element, Selector.leafBlock);
  if (!isBlock && !(element.hasAttribute(Selector.key) && isFloating(element))) return null;
  const { top, bottom } = element.getBoundingClientRect();
  const lineHeight = (Number.parseFloat(getComputedStyle(element).lineHeight) || 0) * zoom;
  const label = element.getAttribute(Selector.key) ?? DefaultGapLabel;
  return { label, top, bottom, lineHeight };
}

export function hasOnlyLeafChild(element: Element): boolean {
  let count = 0;
  for (const child of element.children) {
    if (isTrue(child, Selector.leaf) || isTrue(child, Selector.void)) count += 1;
    if (count > 1) return false;
  }
  return count === 1;
}

export function addToRectGroupWithGap(
  rects: readonly PlainRect[],
  groups: RectGroups,
  { scrollableKey = GlobalGroupKey, gapGroup }: Partial<TraverseContext> = {},
): void {
  const group = gapGroup ?? createDefaultGapGroup();
  const byGap = groups.get(scrollableKey) ?? new Map<GapGroup, PaintedRect[]>();
  groups.set(scrollableKey, byGap);
  const known = byGap.get(group) ?? [];
  byGap.set(group, known);
  const lineHeight = group.lineHeight ?? 0;
  for (const rect of rects) known.push({ ...toPlainRect(rect), lineHeight });
}
