import type { CaretPosition, EngineController } from '../../engine/index.ts';
import {
  type AnyPoint,
  type Document,
  type Mark,
  type Selection,
  SelectionTrigger,
  Text,
} from '../../model/index.ts';
import type { AppearanceRecord, Appearances } from '../caret/appearances.ts';
import { cacheLocalCaret } from '../dom/caretGeometry.ts';
import { findCaretPosition } from '../dom/caretLocation.ts';
import { CURSOR_WIDTH, type PlainRect } from '../dom/geometry.ts';
import { findDOMLeaves, findDOMNodeSafely } from '../dom/lookups.ts';
import { getDOMRects } from '../dom/rows.ts';
import { Selector } from '../dom/Selector.ts';
import { getBgColor, getCaretColor } from './colors.ts';
import { findComposingPoint, splitSelectionAndGetWrapper } from './lookups.ts';
import {
  addToRectGroupWithGap,
  antiAliasingRects,
  type BlockRects,
  getGapGroup,
  getRectsFromLeaf,
  isFullyContained,
  type RectGroups,
  type TraverseContext,
} from './rects.ts';
import { getDOMPath, traverseDOMTree } from './traverse.ts';

/** A host that zooms the editor zooms what is painted, too. */
function withoutZoom(appearance: AppearanceRecord['appearance'], zoom: number) {
  if (zoom === 1) return appearance;
  const scale = ({ left, top, height }: CaretPosition) => ({
    left: left / zoom,
    top: top / zoom,
    height: height / zoom,
  });
  return 'height' in appearance
    ? scale(appearance)
    : appearance.map((rect) => ({ ...scale(rect), width: rect.width / zoom }));
}

/** Where the selections of the user and of others are shown now. Reads the layout. */
export function measureSelections(
  controller: EngineController,
  root: Element,
  globalWrapper: { readonly current: Element | null },
  zoom = 1,
): Appearances {
  const { selection: local, remoteSelections } = controller.value;
  const appearances = new Map<Element, AppearanceRecord[]>();
  for (const selection of [...remoteSelections, local]) {
    const isRemote = selection !== local;
    const containers = splitSelectionAndGetWrapper(controller, selection, globalWrapper);
    for (const [part, { wrapper }] of containers) {
      const record = part.isCollapsed
        ? measureCaret(controller, root, wrapper, part, isRemote)
        : measureRange(controller, root, wrapper, part, zoom);
      if (!record) continue;
      const records = appearances.get(wrapper) ?? [];
      appearances.set(wrapper, records);
      const appearance = withoutZoom(record.appearance, zoom);
      records.push({ ...record, appearance, isRemote, selection: part, partSelection: part });
    }
  }
  return appearances;
}

type Measured = Pick<AppearanceRecord, 'appearance' | 'color'>;

function measureCaret(
  controller: EngineController,
  root: Element,
  wrapper: Element,
  { focus, isHanging }: Selection,
  isRemote: boolean,
): Measured | null {
  const { composing, document } = controller.value;
  const isComposing = !isRemote && composing !== '';
  const point = isComposing ? findComposingPoint(focus, composing.length, controller.view) : focus;
  const location = findCaretPosition(point, isHanging ? 'start' : 'end', root);
  if (!location) return null;
  const { clientLeft: left, clientTop: top, height } = location;
  const caret = { left, top, width: CURSOR_WIDTH, height };
  if (!isRemote) cacheLocalCaret(controller, caret, wrapper, focus);
  const base = wrapper.getBoundingClientRect();
  const element = findBlockElement(document, focus, root) ?? root;
  return {
    appearance: { left: left - base.left, top: top - base.top, height },
    color: findCaretColor(element, caret, point, controller),
  };
}

/** How long the colour of a text stays known, in milliseconds: the theme may change. */
const COLOR_MS = 1000;

interface KnownColor {
  key: string;
  marks: readonly Mark[];
  color: string;
  time: number;
}

const knownColors = new WeakMap<Element, KnownColor>();

/** Most letters are typed where the last one was: only other marks can change what is behind them. */
function findCaretColor(
  element: Element,
  caret: PlainRect,
  point: AnyPoint,
  { view }: EngineController,
): string {
  const { key } = point;
  const text = point.isTextPoint ? view.getNode(key) : undefined;
  const marks =
    text instanceof Text ? text.getMarksAtIndex(point.isTextPoint ? point.offset : 0) : [];
  const known = knownColors.get(element);
  const time = performance.now();
  if (known && known.key === key && known.marks === marks && time - known.time < COLOR_MS) {
    return known.color;
  }
  const color = getCaretColor(getBgColor(element, caret, point));
  knownColors.set(element, { key, marks, color, time });
  return color;
}

function findBlockElement(document: Document, { key }: AnyPoint, root: Element): Element | null {
  // The editor knows the elements of its leaves, and has to search for all others.
  const leaf = findDOMNodeSafely(`${key}:0`, root);
  if (leaf) return leaf.closest(`[${Selector.leafBlock}]`);
  const block = document.getClosestBlockFromPoint(key);
  return block ? findDOMNodeSafely(block.key, root) : null;
}

/** What shows an end of a selection; nothing, if a long document has it out of the page. */
function findEndElement(
  controller: EngineController,
  root: Element,
  point: AnyPoint,
  end: 'start' | 'end',
): Element | null {
  const { document } = controller.value;
  const holder = point.isEdgePoint ? point : document.getClosestVoid(point.key, controller);
  if (holder) return findDOMNodeSafely(holder.key, root);
  return findDOMLeaves(point.key, root).at(end === 'start' ? 0 : -1) ?? null;
}

function measureRange(
  controller: EngineController,
  root: Element,
  wrapper: Element,
  selection: Selection,
  zoom: number,
): Measured | null {
  const { document } = controller.value;
  const editable = root.querySelector(`[${Selector.editable}]`);
  if (!editable) return null;
  const { start, end } = selection.sort(document);
  const startElement = findEndElement(controller, root, start, 'start');
  const endElement = findEndElement(controller, root, end, 'end');
  const groups: RectGroups = new Map();
  traverseDOMTree<TraverseContext>(
    editable,
    (element, context) => {
      if (element.getAttribute(Selector.leaf) === 'true') {
        addToRectGroupWithGap(getRectsFromLeaf(element, selection, document), groups, context);
        return { stopTraverse: true };
      }
      if (element.getAttribute(Selector.void) === 'true') {
        const key = element.closest(`[${Selector.key}]`)?.getAttribute(Selector.key) ?? '';
        if (isFullyContained(key, true, selection, document)) {
          addToRectGroupWithGap([element.getBoundingClientRect()], groups, context);
        }
        return { stopTraverse: true };
      }
      const gapGroup = getGapGroup(element, zoom);
      const scrollableKey =
        element.hasAttribute(Selector.pluginScrollable) && element.getAttribute(Selector.key);
      return {
        context: { ...(gapGroup && { gapGroup }), ...(scrollableKey && { scrollableKey }) },
      };
    },
    {},
    {
      startPath: startElement ? getDOMPath(startElement, editable) : [],
      endPath: endElement ? getDOMPath(endElement, editable) : [],
      isStarted: !startElement,
    },
  );
  const measureBlock = ({ key }: AnyPoint): BlockRects | null => {
    const block = document.getClosestBlockFromPoint(key);
    const element = block && findDOMNodeSafely(block.key, root);
    return element ? { key: block.key, rects: getDOMRects(element) } : null;
  };
  const [startBlock, endBlock] = [measureBlock(start), measureBlock(end)];
  const base = wrapper.getBoundingClientRect();
  const rects: PlainRect[] = [...groups.values()].flatMap((byGap) =>
    [...byGap].flatMap(([group, found]) => antiAliasingRects(found, group, startBlock, endBlock)),
  );
  return {
    appearance: rects.map(({ left, top, width, height }) => ({
      left: left - base.left,
      top: top - base.top,
      width,
      height,
    })),
    color: '',
  };
}

/** A range that a pointer selects, or the whole text, doesn't scroll. */
export const shouldReveal = ({ isCollapsed, data }: Selection): boolean =>
  isCollapsed || data.trigger === SelectionTrigger.ShiftSelect;
