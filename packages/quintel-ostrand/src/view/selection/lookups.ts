import { COMPOSING_MARK, type EngineController } from '../../engine/index.ts';
import {
  type AnyPoint,
  type Document,
  type Node,
  type Selection,
  Text,
  TextPoint,
} from '../../model/index.ts';
import { findDOMNodeSafely, type Root } from '../dom/lookups.ts';
import { findDOMRange } from '../dom/points.ts';
import { Selector } from '../dom/Selector.ts';

/** Where a part of a selection is painted. */
export interface SelectionContainer {
  wrapper: Element;
  /** The whole selection that the part was cut from. */
  originSelection: Selection;
}

/** Divides a selection among the elements in which plug-ins want it painted. */
export function splitSelectionAndGetWrapper(
  controller: EngineController,
  selection: Selection,
  globalWrapper: { readonly current: Element | null },
): ReadonlyMap<Selection, SelectionContainer> {
  const { current: defaultWrapper } = globalWrapper;
  const parts = controller.query('getSelectionContainers', { selection, defaultWrapper });
  if (parts instanceof Map && parts.size > 0) {
    const entries = [...(parts as Map<Selection, Partial<SelectionContainer>>)];
    return new Map(
      entries.flatMap(([part, { wrapper = defaultWrapper, originSelection = selection }]) =>
        wrapper ? [[part, { wrapper, originSelection }] as const] : [],
      ),
    );
  }
  return new Map(
    defaultWrapper ? [[selection, { wrapper: defaultWrapper, originSelection: selection }]] : [],
  );
}

/** The elements that hold painted selections: all, or those of one container. */
export function getSelectionLayers(root: Root = document.body, containerKey = ''): Element[] {
  const value = containerKey === '' ? '' : `="${CSS.escape(containerKey)}"`;
  return [...root.querySelectorAll(`[${Selector.selectionLayer}${value}]`)];
}

export function getCaretDom(root?: Root): Element | null {
  for (const layer of getSelectionLayers(root).reverse()) {
    const caret = (layer.shadowRoot ?? layer).querySelector(`[${Selector.caret}="true"]`);
    if (caret) return caret;
  }
  return null;
}

export function findSelectionSlot(containerKey: string): Element | null {
  try {
    const container = findDOMNodeSafely(containerKey);
    const content = container?.closest(`[${Selector.content}]`);
    // The document's own layer is beside it.
    const [layer] = [container, content].flatMap((root) =>
      root ? getSelectionLayers(root, containerKey) : [],
    );
    if (!layer) throw new Error('There is no layer for selections');
    return (layer.shadowRoot ?? layer).querySelector('div');
  } catch (error) {
    console.warn(`[Selection] Get selection slot dom for [${containerKey}] failed`, error);
    return null;
  }
}

/** The box of the caret at the selection's focus. */
export function getDOMRectFromSelection(
  selection: Selection,
  content: Element,
  controller: EngineController,
): DOMRect | null {
  const { focus } = selection;
  if (focus.isEdgePoint) {
    const rect = findDOMNodeSafely(focus.key, content)?.getBoundingClientRect();
    if (!rect) return null;
    const left = focus.edge === 'before' ? rect.left : rect.right;
    return new DOMRect(left, rect.top, 1, rect.height);
  }
  const range = findDOMRange(selection.moveToFocus(), controller, content);
  return range?.getClientRects()[0] ?? null;
}

const getComposingLength = (text: Text): number =>
  text.leaves.find(({ marks }) => marks.some(({ type }) => type === COMPOSING_MARK.type))?.text
    .length ?? 0;

/** The end of the text that an input method is composing; it may go on in further texts. */
export function findComposingPoint(anchor: AnyPoint, length: number, document: Document): AnyPoint {
  const first = document.getNode(anchor.key);
  if (!anchor.isTextPoint || !(first instanceof Text)) return anchor;
  let text: Text | undefined = first;
  let last = getComposingLength(first);
  if (last === 0) return anchor.moveForward(length);
  const root: Node | undefined = document.getFurthestOnlyChildAncestor(anchor.key);
  for (let total = last; total < length; total += last) {
    text = root && !root.isText ? root.getNextText(text.key) : undefined;
    if (!text) return anchor;
    last = getComposingLength(text);
    if (last === 0) return anchor;
  }
  return text === first
    ? anchor.moveForward(length)
    : new TextPoint({ key: text.key, offset: last });
}
