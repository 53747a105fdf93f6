/*
 * Works out what a node is rendered with beside its content, and passes it down the tree one level
 * at a time. `dealToChildren` takes the inputs of an element and gives each child its share by
 * comparing paths, and the child can deal its share out in turn. The selection is handled
 * separately, as a range of child indexes. Inputs can be compared by content, so freshly built but
 * equal ones count as the same.
 */
import isDeepEqual from 'fast-deep-equal';
import {
  type Decoration,
  type Document,
  type Element,
  type Injection,
  isEdgeAfter,
  isEdgeBefore,
  isNodeSelected,
  type Mark,
  Path,
  type Selection,
  type Value,
} from '../model/index.ts';

/** The text of a running composition, and the caret where it shows. */
export interface Composing {
  key: string;
  offset: number;
  text: string;
  /** Marks that the user chose for the next typed text. */
  marks: readonly Mark[] | null;
}

/** What a node is rendered with, beside its own content. */
export interface ViewInputs {
  readonly decorations: readonly Decoration[];
  readonly injections: readonly Injection[];
  readonly composing?: Composing | undefined;
}

/**
 * One shared object, and its lists are shared too. Freezing is shallow, so the lists must not be
 * pushed to.
 */
export const noInputs: ViewInputs = Object.freeze({ decorations: [], injections: [] });

export const isEmptyInputs = ({ decorations, injections, composing }: ViewInputs): boolean =>
  decorations.length === 0 && injections.length === 0 && !composing;

/**
 * Identity and emptiness are tested first, as the deep comparison is the costly one.
 */
export const isSameInputs = (a: ViewInputs, b: ViewInputs): boolean =>
  a === b || (isEmptyInputs(a) && isEmptyInputs(b)) || isDeepEqual(a, b);

/**
 * A composition has a place to show just where the selection is collapsed in a text.
 */
export function getComposing({ composing: text, selection }: Value): Composing | undefined {
  const { anchor, marks, isCollapsed } = selection;
  if (text === '' || !isCollapsed || !anchor.isTextPoint) return undefined;
  return { key: anchor.key, offset: anchor.offset, text, marks };
}

interface Span {
  decoration: Decoration;
  first: number;
  last: number;
}

/** Which children each decoration covers, the earliest first. */
function getSpans(
  document: Document,
  element: Element,
  decorations: readonly Decoration[],
): Span[] {
  // Finding a path is skipped when there is nothing to place.
  const path = decorations.length > 0 ? document.getPath(element.key) : null;
  if (!path) return [];
  const end = element.children.length - 1;
  const spans = decorations.flatMap((decoration): Span[] => {
    const from = document.getPath(decoration.start.key);
    const to = document.getPath(decoration.end.key);
    // A decoration that ends before the element or begins behind it covers no child; so does one
    // whose ends are no longer in the document.
    if (!from || !to || Path.isAfter(from, path) || Path.isBefore(to, path)) return [];
    // The step of a path at `path.length` is the child's index. For an element at [2] and a
    // decoration from [2, 1, 0] to [3, 0], `first` is 1, and `last` is the final child because the
    // end lies behind the element.
    const first = Path.isBefore(from, path) ? 0 : (from[path.length] ?? 0);
    const last = Path.isAfter(to, path) ? end : (to[path.length] ?? end);
    // In an element without children `end` is -1, so `last` stays below `first` and the loop over
    // the span does nothing.
    return [{ decoration, first, last: Math.min(last, end) }];
  });
  return spans.sort((a, b) => a.first - b.first);
}

/** Passes what an element got on to the children that it is about; most of them get nothing. */
export function dealToChildren(
  document: Document,
  element: Element,
  inputs: ViewInputs,
): ReadonlyMap<string, ViewInputs> {
  const dealt = new Map<string, ViewInputs>();
  if (isEmptyInputs(inputs)) return dealt;
  const { decorations, injections, composing } = inputs;
  const add = (index: number, more: Partial<ViewInputs>) => {
    const key = element.getChild(index)?.key;
    if (key === undefined) return;
    // Starts from what earlier calls gave the child, so several inputs add up.
    const child = dealt.get(key) ?? noInputs;
    // `composing` is left out instead of set to undefined: the deep comparison counts keys, and
    // the two forms would differ.
    dealt.set(key, {
      decorations: more.decorations
        ? [...child.decorations, ...more.decorations]
        : child.decorations,
      injections: more.injections ? [...child.injections, ...more.injections] : child.injections,
      ...((more.composing ?? child.composing) && { composing: more.composing ?? child.composing }),
    });
  };
  // The spans are sorted by their first child and the sort is stable, so decorations with the same
  // first child keep the order of the input.
  for (const { decoration, first, last } of getSpans(document, element, decorations)) {
    for (let index = first; index <= last; index += 1) add(index, { decorations: [decoration] });
  }
  const path = document.getPath(element.key);
  // Finds the child on the way to the key: for an element at [0] and a target at [0, 3, 1] it is
  // 3. A key outside the element gives -1.
  const findChild = (key: string) => {
    const target = document.getPath(key);
    return path && target && Path.isAncestor(path, target) ? (target[path.length] ?? -1) : -1;
  };
  for (const injection of injections) add(findChild(injection.key), { injections: [injection] });
  if (composing) add(findChild(composing.key), { composing });
  return dealt;
}

/** One list for each child. */
export function getChildrenDecorations(
  document: Document,
  element: Element,
  decorations: readonly Decoration[],
): (readonly Decoration[])[] {
  const dealt = dealToChildren(document, element, { ...noInputs, decorations });
  // Children that got nothing share one empty list, so its identity stays the same between calls.
  return element.nodes.map(({ key }) => dealt.get(key)?.decorations ?? noInputs.decorations);
}

/** One list for each child. */
export function getChildrenInjections(
  document: Document,
  element: Element,
  injections: readonly Injection[],
): (readonly Injection[])[] {
  const dealt = dealToChildren(document, element, { ...noInputs, injections });
  return element.nodes.map(({ key }) => dealt.get(key)?.injections ?? noInputs.injections);
}

/** The first and the last selected child; nothing if the selection lies elsewhere. */
export function getSelectedChildren(
  document: Document,
  element: Element,
  selection: Selection,
): { first: number; last: number } | null {
  if (!isNodeSelected(document, element, selection)) return null;
  // A selection made backwards has its focus first; sorting puts both ends in document order.
  const { start, end } = selection.sort(document);
  const path = document.getPath(element.key);
  const from = start.getPathIn(document);
  const to = end.getPathIn(document);
  if (!path || !from || !to) return null;
  const lastChild = element.children.length - 1;
  const startsBefore = Path.isBefore(from, path) || isEdgeBefore(start, from, path);
  const endsBehind = Path.isAfter(to, path) || isEdgeAfter(end, to, path);
  // For an element at [1] with six children and a selection from [1, 2, 0] to [4, 0], this gives 2
  // and 5. A path that ends at the element itself has no step for a child and falls back to the
  // outermost one.
  return {
    first: startsBefore ? 0 : (from[path.length] ?? 0),
    last: endsBehind ? lastChild : (to[path.length] ?? lastChild),
  };
}

/** One flag for each child. A long element is cheaper to read through `getSelectedChildren`. */
export function getChildrenIsSelected(
  document: Document,
  element: Element,
  selection: Selection,
): boolean[] {
  // Null means that no child is selected, which gives a list of `false` and not an empty one.
  const range = getSelectedChildren(document, element, selection);
  return element.nodes.map(
    (_, index) => range !== null && index >= range.first && index <= range.last,
  );
}
