/*
 * Decides whether freshly typed text may be corrected in place, and describes it for that purpose.
 * `resolveRoosterLiveTextUnit` checks the input offsets and the structure around the text node,
 * then builds a normalized copy of the text with a map back to the raw offsets. The result carries
 * the text around the input and a `resolveRange` that turns normalized offsets into a DOM range.
 * As the page may change in between, `resolveRange` repeats the structure check and returns
 * nothing once the node's text differs.
 */
import { isTopLevel } from 'editor-content';
import type { EditorProofreadingRange } from '../engine/types.ts';
import { normalizeVisibleCodeUnit } from './canonicalText.ts';
import type { RoosterTextBlock } from './contentBlocks.ts';
import {
  isInsideSemanticClassBlock,
  isListPresentationShape,
  isLiveRoosterDomOwner,
  isRoosterRootInlineNode,
  listElementsBelowRoot,
  toVisibleText,
} from './domOwners.ts';
import type { EditorProofreadingLiveTextInput, EditorProofreadingLiveTextUnit } from './types.ts';

// Auto-correct changes the text node that the user is typing into. It may do so only where the page
// has one of a few simple structures; everywhere else it leaves the text alone.

export interface NormalizedTextUnit {
  readonly normalizedStart: number;
  readonly normalizedEnd: number;
  readonly rawStart: number;
  readonly rawEnd: number;
}

/**
 * The units cover only the characters that normalization keeps, so a gap in their raw offsets
 * marks dropped ones.
 */
export interface NormalizedTextMap {
  readonly text: string;
  readonly units: readonly NormalizedTextUnit[];
  /** One entry for each position between the raw characters, with both ends. */
  readonly normalizedOffsetByRawBoundary: readonly number[];
}

/**
 * If the middle one of three characters is dropped, the units cover raw 0–1 and 2–3, and the
 * boundary offsets are 0, 1, 1, 2. The list thus has one more entry than the raw text has code
 * units.
 */
export function buildNormalizedTextMap(rawText: string): NormalizedTextMap {
  const units: NormalizedTextUnit[] = [];
  const normalizedOffsetByRawBoundary = [0];
  let text = '';
  for (let raw = 0; raw < rawText.length; raw += 1) {
    const character = normalizeVisibleCodeUnit(rawText[raw] ?? '');
    if (character) {
      units.push({
        normalizedStart: text.length,
        normalizedEnd: text.length + 1,
        rawStart: raw,
        rawEnd: raw + 1,
      });
      text += character;
    }
    normalizedOffsetByRawBoundary.push(text.length);
  }
  return { text, units, normalizedOffsetByRawBoundary };
}

/** A start belongs to the character behind it, an end to the one before it. */
export function resolveNormalizedBoundary(
  units: readonly NormalizedTextUnit[],
  offset: number,
  boundary: 'start' | 'end',
): number | undefined {
  // With the middle one of three characters dropped, offset 1 becomes raw 2 as a start and raw 1
  // as an end, so a range doesn't take in dropped characters at its edges. Offset 0 as an end, or
  // the text's length as a start, matches no unit.
  const unit = units.find(({ normalizedStart, normalizedEnd }) =>
    boundary === 'start'
      ? normalizedStart <= offset && offset < normalizedEnd
      : normalizedStart < offset && offset <= normalizedEnd,
  );
  return unit && Math.min(unit.rawStart + offset - unit.normalizedStart, unit.rawEnd);
}

/** Whether an element is in a quote, in the signature, in an object, or outside the editor. */
export function isInsideExcludedSemanticBlock(
  root: HTMLElement,
  element: Element,
  signatureClassName: string | undefined,
): boolean {
  // No path means that the element isn't under the root, which counts as excluded. The root itself
  // has an empty path and passes.
  const path = listElementsBelowRoot(root, element);
  return (
    !path ||
    path.some((each) => each.tagName === 'BLOCKQUOTE' || each.hasAttribute('contenteditable')) ||
    isInsideSemanticClassBlock(root, element, signatureClassName)
  );
}

const safeInlineTagNames = new Set(
  [
    'span',
    'font',
    'b',
    'strong',
    'i',
    'em',
    'u',
    's',
    'strike',
    'del',
    'ins',
    'sub',
    'sup',
    'mark',
  ].map((name) => name.toUpperCase()),
);

/**
 * One attribute outside the list, such as an `id`, is enough to refuse the element. Links and code
 * have tags that aren't in the set.
 */
const isSafeInlineElement = ({ tagName, attributes }: Element) =>
  safeInlineTagNames.has(tagName) &&
  hasOnlyAttributes(attributes, ['style', 'class', 'dir', 'lang', 'color', 'face', 'size']);

function hasOnlyAttributes(attributes: NamedNodeMap, names: readonly string[]): boolean {
  return [...attributes].every(({ name }) => names.includes(name));
}

/**
 * Selection markers are allowed, as they hold no content. A link, code or a `nonText` range
 * refuses the whole paragraph, even if it is far from the typed text.
 */
function holdsOnlyText({ paragraph, protectedRanges }: RoosterTextBlock): boolean {
  return (
    paragraph.segments.every(
      (segment) =>
        segment.segmentType === 'SelectionMarker' ||
        (segment.segmentType === 'Text' && !segment.link && !segment.code),
    ) && protectedRanges.every(({ kind }) => kind !== 'nonText')
  );
}

/**
 * Whether a paragraph that was empty when it was read now holds one text and nothing else: then that
 * is what the user has typed since.
 */
function isFirstTextOfParagraph(
  { paragraph }: RoosterTextBlock,
  element: HTMLElement,
  textNode: Text,
): boolean {
  return (
    paragraph.segments.every(({ segmentType }) => /^(?:SelectionMarker|Br)$/.test(segmentType)) &&
    element.textContent === textNode.data &&
    [...element.querySelectorAll('*')].every(isSafeInlineElement)
  );
}

export function hasSafeParagraphStructure(
  root: HTMLElement,
  block: RoosterTextBlock,
  textNode: Text,
  signatureClassName: string | undefined,
): boolean {
  const { kind, domOwner } = block;
  if (kind !== 'paragraph' || !domOwner || !isLiveRoosterDomOwner(root, domOwner)) return false;
  if (domOwner.type !== 'element') {
    const [only, ...others] = domOwner.nodes;
    // An inline run qualifies only if it is this single text node directly under the root. A run
    // nested in another element fails on the parent.
    const isOnlyNode = only === textNode && others.length === 0;
    return holdsOnlyText(block) && isOnlyNode && textNode.parentNode === root;
  }
  const { element } = domOwner;
  if (!holdsOnlyText(block) && !isFirstTextOfParagraph(block, element, textNode)) return false;
  if (element.hasAttribute('contenteditable') || !element.contains(textNode)) return false;
  // Checks the wrappers between the text and its paragraph, without the paragraph itself. The
  // `contains` check above makes sure that the walk ends at `element`.
  for (let each = textNode.parentElement; each && each !== element; each = each.parentElement) {
    if (!isSafeInlineElement(each)) return false;
  }
  return !isInsideExcludedSemanticBlock(root, element, signatureClassName);
}

/** For the first text under the root, which no reading has seen yet. */
export function hasSafeUnownedRootTextStructure(root: HTMLElement, textNode: Text): boolean {
  if (textNode.parentNode !== root) return false;
  const siblings = [...root.childNodes].filter(({ nodeType }) => nodeType !== Node.COMMENT_NODE);
  const index = siblings.indexOf(textNode);
  // An inline neighbour would make the text part of a longer run. At either end of the root the
  // neighbour is `undefined`, which passes.
  return [siblings[index - 1], siblings[index + 1]].every(
    (sibling) => !sibling || !isRoosterRootInlineNode(sibling),
  );
}

/** For the first text of a new list, which no reading has seen yet. */
export function hasSafeMaterializedListStructure(
  root: HTMLElement,
  textNode: Text,
  signatureClassName: string | undefined,
): boolean {
  // Accepts just one shape: a top-level list, an item with a single child, and in it the
  // presentation element with this text node as its single child.
  const presentation = textNode.parentElement;
  const item = presentation?.parentElement;
  const list = item?.parentElement;
  return Boolean(
    presentation &&
      item &&
      list &&
      isTopLevel(root, list) &&
      isListPresentationShape(presentation) &&
      presentation.childNodes.length === 1 &&
      item.childNodes.length === 1 &&
      hasOnlyAttributes(presentation.attributes, ['role', 'style', 'dir']) &&
      hasOnlyAttributes(item.attributes, ['style', 'dir', 'value']) &&
      hasOnlyAttributes(list.attributes, [
        ...['style', 'dir', 'start', 'type', 'reversed'],
        // The editor's own record of the list's style.
        'data-editing-info',
      ]) &&
      !isInsideExcludedSemanticBlock(root, presentation, signatureClassName),
  );
}

/** The paragraph's text before a node, which tells whether the node starts a sentence. */
function readTextBeforeNode(block: RoosterTextBlock | undefined, textNode: Text): string {
  // An inline run qualifies only with a single node, so nothing of its paragraph can stand before
  // the text.
  if (block?.domOwner?.type !== 'element') return '';
  const range = document.createRange();
  range.setStart(block.domOwner.element, 0);
  range.setEndBefore(textNode);
  return buildNormalizedTextMap(range.toString()).text;
}

/** Whether the paragraph above, past empty ones, ends with a comma. */
function followsComma(block: RoosterTextBlock | undefined): boolean {
  const owner = block?.domOwner;
  let above = owner?.type === 'element' ? owner.element.previousElementSibling : null;
  // For "Dear all," followed by an empty paragraph and then this one, the walk skips the empty one
  // and finds the comma. It looks only at siblings under the same parent.
  while (above && !toVisibleText(above.textContent).trim()) above = above.previousElementSibling;
  return toVisibleText(above?.textContent ?? '')
    .trimEnd()
    .endsWith(',');
}

export function resolveRoosterLiveTextUnit({
  root,
  block,
  signatureClassName,
  textNode,
  inputStartOffset,
  inputEndOffset,
  inputText,
}: EditorProofreadingLiveTextInput & {
  root: HTMLElement;
  /** Absent for text that no reading has seen yet. */
  block: RoosterTextBlock | undefined;
  signatureClassName: string | undefined;
}): EditorProofreadingLiveTextUnit | undefined {
  // Kept as a function because `resolveRange` runs it again, against the page as it is then.
  const isSafe = () =>
    block
      ? hasSafeParagraphStructure(root, block, textNode, signatureClassName)
      : hasSafeUnownedRootTextStructure(root, textNode) ||
        hasSafeMaterializedListStructure(root, textNode, signatureClassName);
  const rawText = textNode.data;
  const isValidInput =
    Number.isInteger(inputStartOffset) &&
    Number.isInteger(inputEndOffset) &&
    inputStartOffset >= 0 &&
    inputEndOffset > inputStartOffset &&
    inputEndOffset <= rawText.length;
  if (!isValidInput || !isSafe()) return undefined;

  const { text, units, normalizedOffsetByRawBoundary } = buildNormalizedTextMap(rawText);
  const start = normalizedOffsetByRawBoundary[inputStartOffset] ?? 0;
  const end = normalizedOffsetByRawBoundary[inputEndOffset] ?? 0;
  const typed = buildNormalizedTextMap(inputText).text;
  // Refuses input of which normalization leaves nothing, and a node that doesn't hold the typed
  // text at the given offsets, for instance because it has changed since.
  if (start >= end || !typed || text.slice(start, end) !== typed) return undefined;

  return {
    text,
    textBeforeNode: readTextBeforeNode(block, textNode),
    textBeforeInput: text.slice(0, start),
    textAfterInput: text.slice(end),
    continuesSentence: followsComma(block),
    inputRange: { start, end },
    resolveRange(range: EditorProofreadingRange) {
      const isValid =
        Number.isInteger(range.start) &&
        Number.isInteger(range.end) &&
        range.start >= 0 &&
        range.start < range.end &&
        range.end <= text.length;
      // The map was built from `rawText`, so its offsets are valid only while the node still holds
      // exactly that.
      if (!isValid || textNode.data !== rawText || !isSafe()) return undefined;
      const rawStart = resolveNormalizedBoundary(units, range.start, 'start');
      const rawEnd = resolveNormalizedBoundary(units, range.end, 'end');
      if (rawStart === undefined || rawEnd === undefined || rawStart >= rawEnd) return undefined;
      const found = document.createRange();
      found.setStart(textNode, rawStart);
      found.setEnd(textNode, rawEnd);
      return found;
    },
  };
}
