import { isEditorProofreadingWordCharacter } from '../engine/characters.ts';
import type { EditorProofreadingRange } from '../engine/types.ts';
import {
  EDITOR_PROOFREADING_NON_TEXT_PLACEHOLDER,
  normalizeVisibleCodeUnit,
} from './canonicalText.ts';
import type { RoosterTextBlock } from './contentBlocks.ts';
import { type DomOwner, getAnchorNodes, isText } from './domOwners.ts';

/** A stretch of raw offsets that one text node shows, or one object or line break. */
export interface DomTextUnit {
  readonly rawStart: number;
  readonly rawEnd: number;
  readonly node?: Text;
  readonly nodeStart?: number;
  readonly nodeEnd?: number;
}

export interface DomPosition {
  readonly node: Text;
  readonly offset: number;
}

/** Finds the first unit that ends behind an offset, or for an end offset, at it or behind it. */
export function findUnitIndex(
  units: readonly DomTextUnit[],
  rawOffset: number,
  isEnd: boolean,
): number {
  let low = 0;
  let high = units.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    const end = units[middle]?.rawEnd ?? 0;
    if (end > rawOffset || (isEnd && end === rawOffset)) high = middle;
    else low = middle + 1;
  }
  return low;
}

export function findStartPosition(
  units: readonly DomTextUnit[],
  rawOffset: number,
): DomPosition | undefined {
  const unit = units[findUnitIndex(units, rawOffset, false)];
  if (unit?.node) {
    return { node: unit.node, offset: (unit.nodeStart ?? 0) + rawOffset - unit.rawStart };
  }
  if (rawOffset !== units.at(-1)?.rawEnd) return undefined;
  const last = units.findLast(({ node }) => node);
  return last?.node && { node: last.node, offset: last.nodeEnd ?? 0 };
}

export function findEndPosition(
  units: readonly DomTextUnit[],
  rawOffset: number,
): DomPosition | undefined {
  const unit = units[findUnitIndex(units, rawOffset, true)];
  if (unit?.node && unit.rawStart < rawOffset) {
    return { node: unit.node, offset: (unit.nodeStart ?? 0) + rawOffset - unit.rawStart };
  }
  const first = rawOffset === 0 ? units.find(({ node }) => node) : undefined;
  return first?.node && { node: first.node, offset: 0 };
}

/** One visible code unit, line break or object of the page. */
interface DomCharacter {
  readonly character: string;
  readonly node?: Text;
  readonly offset?: number;
}

function listDomCharacters(owner: DomOwner, atoms: ReadonlySet<Node>): DomCharacter[] {
  const characters: DomCharacter[] = [];
  const visit = (node: Node) => {
    if (isText(node)) {
      for (let offset = 0; offset < node.data.length; offset += 1) {
        const character = normalizeVisibleCodeUnit(node.data[offset] ?? '');
        if (character) characters.push({ character, node, offset });
      }
    } else if (atoms.has(node) || node.nodeName === 'IMG') {
      characters.push({ character: EDITOR_PROOFREADING_NON_TEXT_PLACEHOLDER });
    } else if (node.nodeName === 'BR') {
      characters.push({ character: '\n' });
    } else {
      for (const child of node.childNodes) visit(child);
    }
  };
  for (const node of getAnchorNodes(owner)) visit(node);
  return characters;
}

const isSpace = (character: string | undefined) => character !== undefined && /\s/.test(character);

/**
 * Pairs the characters of a text with those of the page, from the front and from the back, up to
 * where the user has typed since. The editor and the page may differ in spaces.
 */
function alignCharacters(text: string, page: readonly DomCharacter[]): Int32Array {
  const pairs = new Int32Array(text.length).fill(-1);
  const align = (step: 1 | -1, isFree: (textIndex: number, pageIndex: number) => boolean) => {
    let textIndex = step === 1 ? 0 : text.length - 1;
    let pageIndex = step === 1 ? 0 : page.length - 1;
    while (text[textIndex] !== undefined && page[pageIndex] && isFree(textIndex, pageIndex)) {
      const wanted = text[textIndex];
      const shown = page[pageIndex]?.character;
      if (wanted === shown || (wanted === ' ' && isSpace(shown))) {
        pairs[textIndex] = pageIndex;
        textIndex += step;
        pageIndex += step;
      } else if (isSpace(shown)) {
        pageIndex += step;
      } else if (isSpace(wanted)) {
        textIndex += step;
      } else {
        break;
      }
    }
    return { textIndex, pageIndex };
  };
  const front = align(1, () => true);
  if (front.textIndex < text.length) {
    align(
      -1,
      (textIndex, pageIndex) => textIndex >= front.textIndex && pageIndex >= front.pageIndex,
    );
  }
  return pairs;
}

function createUnits(
  { textMap, text }: RoosterTextBlock,
  page: readonly DomCharacter[],
  pairs: Int32Array,
): DomTextUnit[] {
  const units: DomTextUnit[] = [];
  for (let index = 0; index < text.length; index += 1) {
    const raw = textMap.units[index];
    const shown = page[pairs[index] ?? -1];
    if (!raw || !shown) continue;
    const { node, offset = 0 } = shown;
    const last = units.at(-1);
    const isNext =
      node && last?.node === node && last.rawEnd === raw.rawStart && last.nodeEnd === offset;
    if (isNext) {
      units[units.length - 1] = { ...last, rawEnd: raw.rawEnd, nodeEnd: offset + 1 };
    } else {
      units.push({ ...raw, ...(node && { node, nodeStart: offset, nodeEnd: offset + 1 }) });
    }
  }
  return units;
}

/** Most paragraphs stand in the page exactly as in the editor, so whole text nodes fit. */
function createUnitsFromWholeNodes(
  { textMap, text }: RoosterTextBlock,
  owner: DomOwner,
): DomTextUnit[] | undefined {
  const units: DomTextUnit[] = [];
  let index = 0;
  const fits = (node: Node): boolean => {
    if (!isText(node) && node.nodeName !== 'BR') return [...node.childNodes].every(fits);
    const shown = isText(node) ? node.data : '\n';
    if (!shown) return true;
    const first = textMap.units[index];
    const last = textMap.units[index + shown.length - 1];
    if (!first || !last || !text.startsWith(shown, index)) return false;
    const { rawStart } = first;
    const { rawEnd } = last;
    if (rawEnd - rawStart !== shown.length) return false;
    units.push({
      rawStart,
      rawEnd,
      ...(isText(node) && { node, nodeStart: 0, nodeEnd: shown.length }),
    });
    index += shown.length;
    return true;
  };
  return getAnchorNodes(owner).every(fits) && index === text.length ? units : undefined;
}

/**
 * Turns raw ranges into ranges of the page. All of them are the same object, which is valid only until the
 * next call or change of the page.
 */
export type BlockRangeReader = (range: EditorProofreadingRange) => Range | undefined;

/**
 * The browser updates each range with every change of the page, until its garbage is collected. With a new
 * one for each issue and key, there would be thousands, which slow down typing.
 */
let sharedRange: Range | undefined;

const toLetters = (text: string) => text.replace(/[\s\u200B\u2060\uFEFF\uFFFC]+/g, '');

export function createBlockRangeReader(
  root: HTMLElement,
  block: RoosterTextBlock,
): BlockRangeReader | undefined {
  const { domOwner, paragraph, text, textMap } = block;
  if (!domOwner) return undefined;
  const alignUnits = () => {
    const atoms = new Set<Node>(
      paragraph.segments.flatMap((segment) => {
        if (segment.segmentType === 'General') return segment.element;
        return segment.segmentType === 'Entity' ? segment.wrapper : [];
      }),
    );
    const page = listDomCharacters(domOwner, atoms);
    return createUnits(block, page, alignCharacters(text, page));
  };
  const units = createUnitsFromWholeNodes(block, domOwner) ?? alignUnits();

  /** Typing next to a word makes it another word. */
  const isWordContextKept = (start: DomPosition, end: DomPosition, from: number, to: number) => {
    const isWord = isEditorProofreadingWordCharacter;
    const before = start.offset > 0 ? start.node.data[start.offset - 1] : undefined;
    const after = end.node.data[end.offset];
    return (!isWord(before) || isWord(text[from - 1])) && (!isWord(after) || isWord(text[to]));
  };

  return (range) => {
    const start = findStartPosition(units, range.start);
    const end = findEndPosition(units, range.end);
    if (!start || !end || !root.contains(start.node) || !root.contains(end.node)) return undefined;
    const from = findUnitIndex(textMap.units, range.start, false);
    const to = findUnitIndex(textMap.units, range.end, true) + 1;
    sharedRange ??= document.createRange();
    const found = sharedRange;
    found.setStart(start.node, start.offset);
    found.setEnd(end.node, end.offset);
    const isSameText = toLetters(found.toString()) === toLetters(text.slice(from, to));
    return isSameText && isWordContextKept(start, end, from, to) ? found : undefined;
  };
}
