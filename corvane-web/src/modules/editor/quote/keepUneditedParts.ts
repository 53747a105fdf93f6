import { isElement } from '../core/nodeTypes.ts';
import {
  compareParts,
  isEmptyRange,
  type MailParts,
  type Part,
  type PartsChange,
  type Range,
  readMailParts,
} from './mailParts.ts';
import { readOutline } from './readOutline.ts';

/** An edit, as it is made in the original. */
interface Replacement {
  place: Element;
  old: readonly Part[];
  added: readonly Node[];
  following: Node | null;
}

type Style = readonly [property: string, value: string];

const tableTags = new Set(['table', 'tbody', 'thead', 'tfoot', 'tr']);
/** Can't contain a block. */
const lineTags = new Set(['dt', 'h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'p']);
const textProperties = [
  ...['color', 'font-family', 'font-size', 'font-style', 'font-weight'],
  ...['letter-spacing', 'line-height', 'text-transform'],
];

function findStyle(element: HTMLElement | null, property: string): string | undefined {
  if (!element) return undefined;
  const isBold = element.localName === 'th' && property === 'font-weight';
  return (
    element.style.getPropertyValue(property) ||
    (isBold ? 'bold' : findStyle(element.parentElement, property))
  );
}

const areAllDefined = <T>(items: readonly (T | undefined)[]): items is readonly T[] =>
  !items.includes(undefined);

/**
 * An editor writes a mail in its own way, which can't keep all of its layout. This takes only the
 * edited parts from there, and the rest from the original.
 *
 * @param written what the editor made of the original before any edit
 */
export function keepUneditedParts(original: string, written: string, edited: string): string {
  const source = readMailParts(original);
  const before = readMailParts(written);
  // Nothing would tell which part of the original an edit belongs to.
  if (source.text !== before.text) return edited;
  const after = readMailParts(edited);
  /** Otherwise, the editor's outline of the edited mail says nothing about the original. */
  const hasSameOutline = readOutline(source) === readOutline(before);

  const replacements = planElement(before.body, after.body);
  if (!replacements) return edited;
  for (const { place, added, following } of replacements) {
    for (const node of added) {
      place.insertBefore(place.ownerDocument.importNode(node, true), following);
    }
  }
  for (const { old } of replacements) {
    for (const node of old.flat()) node.remove();
  }
  const merged = source.body.innerHTML;
  const result = readMailParts(merged);
  const isInPlace = !hasSameOutline || readOutline(result) === readOutline(after);
  return result.text === after.text && isInPlace ? merged : edited;

  /** Returns undefined if the original has no place for the changes. */
  function planElement(from: Element, to: Element): readonly Replacement[] | undefined {
    const [old, now] = [before.listParts(from), after.listParts(to)];
    const replacements = compareParts(old, now).map(
      (change) => planInside(change) ?? planReplacement(from, change),
    );
    return areAllDefined(replacements)
      ? replacements.flat()
      : planReplacement(from, { removed: old, added: now, next: undefined });
  }

  /** For blocks that are the same but for their content. */
  function planInside({ removed, added }: PartsChange): readonly Replacement[] | undefined {
    if (removed.length !== added.length) return undefined;
    const inner = removed.map(([node], index) => {
      const [other] = added[index] ?? [];
      return isElement(node) &&
        before.isBlock(node) &&
        isElement(other) &&
        node.cloneNode(false).isEqualNode(other.cloneNode(false))
        ? planElement(node, other)
        : undefined;
    });
    return areAllDefined(inner) ? inner.flat() : undefined;
  }

  function planReplacement(
    parent: Element,
    { removed, added, next }: PartsChange,
  ): readonly Replacement[] | undefined {
    const end = next ? before.getRange(next)[0] : before.getRange([parent])[1];
    const start = removed[0] ? before.getRange(removed[0])[0] : end;
    const hasBlocks = added.some(([node]) => after.isBlock(node));
    const place = findPlace(parent, [start, end], hasBlocks);
    if (!place) return undefined;

    const listEmpty = (parts: readonly Part[], { getRange }: MailParts) =>
      parts.filter((part) => {
        const range = getRange(part);
        return isEmptyRange(range) && range[0] >= start && range[0] <= end;
      });
    const parts = source.listParts(place);
    const empty = listEmpty(before.listParts(parent), before);
    const emptySources = listEmpty(parts, source);
    const areKnown = empty.length === emptySources.length;
    const findEmptySource = (part: Part | undefined) =>
      areKnown ? emptySources[empty.findIndex(([node]) => node === part?.[0])] : undefined;
    const removedEmpty = removed.filter((part) => isEmptyRange(before.getRange(part)));
    // Nothing tells which of the original's empty lines the user has removed.
    if (!areKnown && removedEmpty.length > 0) return undefined;
    const removedSources = new Set(removedEmpty.map(findEmptySource));
    const old = parts.filter((part) => {
      const range = source.getRange(part);
      return isEmptyRange(range) ? removedSources.has(part) : range[0] >= start && range[1] <= end;
    });
    const following =
      old[0] ??
      findEmptySource(next) ??
      (next && parts.find((part) => source.getRange(part)[1] > end));
    const styles = findMissingStyles(parent, place);
    return [
      {
        place,
        old,
        added: added.flatMap((part) => addStyles(part, styles)),
        following: following?.[0] ?? null,
      },
    ];
  }

  /** The innermost element of the original that has a gap between its parts at both ends. */
  function findPlace(
    parent: Element,
    [start, end]: Range,
    hasBlocks: boolean,
  ): Element | undefined {
    const canHold = ({ localName }: Element) =>
      tableTags.has(localName) === tableTags.has(parent.localName) &&
      !(hasBlocks && lineTags.has(localName)) &&
      localName !== 'a';
    let place = findCounterpart(
      parent,
      start < end ? [start, end] : before.getRange([parent]),
      canHold,
    );
    while (place) {
      const cut = source.listParts(place).filter((part) => {
        const [first, last] = source.getRange(part);
        return (first < start && start < last) || (first < end && end < last);
      });
      const [[inner] = []] = cut;
      if (!inner) return canHold(place) ? place : undefined;
      const [first, last] = source.getRange([inner]);
      const isInside = cut.length === 1 && first <= start && end <= last;
      place = isInside && isElement(inner) && source.isBlock(inner) ? inner : undefined;
    }
    return undefined;
  }

  /**
   * Often several elements hold the same text. They correspond from the inside out, but none that the
   * editor has around its `parent` may get lost.
   */
  function findCounterpart(
    parent: Element,
    range: Range,
    canHold: (element: Element) => boolean,
  ): Element | undefined {
    if (isEmptyRange(range)) return undefined;
    const [known, sources] = [before.findBlocks(range), source.findBlocks(range)];
    const outside = known.filter((element) => element.contains(parent)).length;
    const inside = known.length - outside;
    const depth = Math.max(sources.length - inside, Math.min(outside, sources.length));
    return sources.slice(0, depth).findLast(canHold) ?? sources[0]?.parentElement ?? source.body;
  }

  /** The styles that text inherits from its place in the editor, but not in the original. */
  function findMissingStyles(from: Element, to: Element): Style[] {
    return textProperties.flatMap((property) => {
      const value = findStyle(from as HTMLElement, property);
      return value && value !== findStyle(to as HTMLElement, property) ? [[property, value]] : [];
    });
  }

  function addStyles(part: Part, styles: readonly Style[]): readonly Node[] {
    if (styles.length === 0) return part;
    const copies = part.map((node) => node.cloneNode(true));
    const isBlock = after.isBlock(part[0]);
    const element = isBlock
      ? (copies[0] as HTMLElement)
      : after.body.ownerDocument.createElement('span');
    if (!isBlock) element.append(...copies);
    for (const [property, value] of styles) {
      if (!element.style.getPropertyValue(property)) element.style.setProperty(property, value);
    }
    return [element];
  }
}
