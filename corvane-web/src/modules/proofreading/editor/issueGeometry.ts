/*
 * Finds where issues and text ranges stand on the page, and which words and fragments an issue
 * covers. Offsets refer to a block's canonical text; they are mapped to raw offsets, read as a DOM
 * range and measured as client rectangles. An anchor counts only while both the id and the hash of
 * its block match, because its offsets mean nothing in a changed text. Rectangles for the list of
 * issues are relative to a container, while the other readers return viewport coordinates.
 */
import { isWhitespaceCharacter } from '../engine/characters.ts';
import { trimRange } from '../engine/completedSentences.ts';
import {
  isInsideEditorProofreadingProtectedRange,
  isRangeWithinTextBounds,
} from '../engine/ranges.ts';
import type { EditorProofreadingRange } from '../engine/types.ts';
import { findWordEnd, findWordStart, isEditorProofreadingWordBoundaryAt } from '../engine/words.ts';
import type { EditorProofreadingIssue } from '../runtime/types.ts';
import { type BlockRangeReader, createBlockRangeReader } from './blockRangeReader.ts';
import { mapCanonicalRangeToRaw } from './canonicalText.ts';
import type { RoosterTextBlock } from './contentBlocks.ts';
import type {
  EditorProofreadingIssueRects,
  EditorProofreadingIssueTextGeometry,
  EditorProofreadingRect,
  EditorProofreadingTextRange,
} from './types.ts';

/** An issue may include the space or line break behind a sentence, which isn't underlined. */
export function getVisibleIssueUnderlineRanges(
  text: string,
  { start, end }: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const ranges: EditorProofreadingRange[] = [];
  // Cuts the issue at line breaks: in "Hi. \nYo" the range 0–7 becomes 0–4 and 5–7 before
  // trimming. Going on at `lineEnd + 1` skips the break, and two breaks in a row give an empty
  // range that is left out.
  for (let lineStart = start; lineStart < end; ) {
    const lineBreak = text.indexOf('\n', lineStart);
    const lineEnd = lineBreak < 0 ? end : Math.min(lineBreak, end);
    const range = trimRange(text, { start: lineStart, end: lineEnd });
    if (range.start < range.end) ranges.push(range);
    lineStart = lineEnd + 1;
  }
  return ranges;
}

function readVisibleRects(
  read: BlockRangeReader,
  { textMap }: RoosterTextBlock,
  { start, end }: EditorProofreadingRange,
): EditorProofreadingRect[] {
  const range = read(mapCanonicalRangeToRaw(textMap, start, end));
  // The copy into plain objects matters: a `DOMRect` keeps its values in prototype getters, so the
  // object spread used by the caller would copy nothing from it.
  return Array.from(range?.getClientRects() ?? [])
    .filter(({ width, height }) => width > 0 && height > 0)
    .map(({ top, left, width, height }) => ({ top, left, width, height }));
}

/** Measuring hundreds of issues takes long, so it leaves out what is far from the visible part. */
function isNearVisiblePart({ domOwner }: RoosterTextBlock): boolean {
  // An inline run has no element of its own to measure, so it counts as near.
  if (domOwner?.type !== 'element') return true;
  const { top, bottom } = domOwner.element.getBoundingClientRect();
  // In a window 800 pixels high, a block is measured if its bottom is below -800 and its top above
  // 1600.
  return bottom > -window.innerHeight && top < 2 * window.innerHeight;
}

/**
 * Measures the issues, in their order. One of an older text has no rectangles, and neither has one
 * that is more than a screen away: call it again after scrolling.
 */
export function readIssueRectsFromTextBlocks({
  issues,
  root,
  relativeContainer,
  textBlocks,
}: {
  issues: readonly EditorProofreadingIssue[];
  root: HTMLElement;
  relativeContainer: HTMLElement;
  textBlocks: readonly RoosterTextBlock[];
}): EditorProofreadingIssueRects[] {
  if (issues.length === 0) return [];
  const container = relativeContainer.getBoundingClientRect();
  const blocksById = new Map(textBlocks.map((block) => [block.blockId, block]));
  // Readers are shared by the issues of a block. `undefined` is stored too, which is why `has` is
  // asked rather than `get`: a distant block is then measured once and not again for each issue.
  const readers = new Map<string, BlockRangeReader | undefined>();
  const getReader = (block: RoosterTextBlock) => {
    if (!readers.has(block.blockId)) {
      readers.set(
        block.blockId,
        isNearVisiblePart(block) ? createBlockRangeReader(root, block) : undefined,
      );
    }
    return readers.get(block.blockId);
  };
  return issues.map(({ id, anchor }) => {
    const block = blocksById.get(anchor.blockId);
    const read = block?.blockHash === anchor.blockHash ? getReader(block) : undefined;
    const rects =
      block && read
        ? getVisibleIssueUnderlineRanges(block.text, anchor).flatMap((range) =>
            readVisibleRects(read, block, range),
          )
        : [];
    // An issue without rectangles still gets its entry, so the result lines up with `issues`. With
    // the container at top 100, a rectangle at top 130 ends up at 30.
    return {
      issueId: id,
      rects: rects.map(({ top, left, ...size }) => ({
        top: top - container.top,
        left: left - container.left,
        ...size,
      })),
    };
  });
}

/** Finds the whole words that an issue touches. */
export function collectIssueWordRanges(
  { text, protectedRanges }: Pick<RoosterTextBlock, 'text' | 'protectedRanges'>,
  { start, end }: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const words: EditorProofreadingRange[] = [];
  for (let index = start; index < end; ) {
    if (isEditorProofreadingWordBoundaryAt(text, index, protectedRanges)) {
      index += 1;
      continue;
    }
    // A word may reach beyond the issue on both sides: in "We saw ship" the range 4–9 gives 3–6
    // and 7–11. Going on from the word's end keeps it from being listed twice.
    const word = {
      start: findWordStart(text, index, protectedRanges),
      end: findWordEnd(text, index, protectedRanges),
    };
    words.push(word);
    index = word.end;
  }
  return words;
}

/** Finds the parts of an issue without spaces and protected text, such as punctuation. */
export function collectTextFragmentRanges(
  { text, protectedRanges }: Pick<RoosterTextBlock, 'text' | 'protectedRanges'>,
  { start, end }: EditorProofreadingRange,
): EditorProofreadingRange[] {
  const fragments: EditorProofreadingRange[] = [];
  let fragmentStart = start;
  // The loop runs to `end` itself, which counts as outside and so closes the last fragment. "a, b"
  // with 0–4 gives 0–2 at the space and 3–4 at the end.
  for (let index = start; index <= end; index += 1) {
    const isInside =
      index < end &&
      !isWhitespaceCharacter(text[index]) &&
      !isInsideEditorProofreadingProtectedRange(index, protectedRanges);
    if (isInside) continue;
    if (index > fragmentStart) fragments.push({ start: fragmentStart, end: index });
    fragmentStart = index + 1;
  }
  return fragments;
}

function findBlock(
  textBlocks: readonly RoosterTextBlock[],
  { blockId, blockHash }: { blockId: string; blockHash: string },
): RoosterTextBlock | undefined {
  return textBlocks.find((block) => block.blockId === blockId && block.blockHash === blockHash);
}

export function readIssueTextGeometry({
  root,
  textBlocks,
  issue: { anchor },
}: {
  root: HTMLElement;
  textBlocks: readonly RoosterTextBlock[];
  issue: Pick<EditorProofreadingIssue, 'anchor'>;
}): EditorProofreadingIssueTextGeometry | undefined {
  const block = findBlock(textBlocks, anchor);
  // Covers a missing block too, since `undefined` differs from the original text. Otherwise the
  // text at the anchor must still be what the issue was raised for.
  if (block?.text.slice(anchor.start, anchor.end) !== anchor.original) return undefined;
  const read = createBlockRangeReader(root, block);
  if (!read) return undefined;
  const { blockId, blockHash } = block;
  const measure = (range: EditorProofreadingRange) => ({
    range: { blockId, blockHash, ...range },
    rects: readVisibleRects(read, block, range),
  });
  return {
    words: collectIssueWordRanges(block, anchor).map(measure),
    fragments: collectTextFragmentRanges(block, anchor).map(measure),
  };
}

export function readTextRangeRects({
  root,
  textBlocks,
  range,
}: {
  root: HTMLElement;
  textBlocks: readonly RoosterTextBlock[];
  range: EditorProofreadingTextRange;
}): EditorProofreadingRect[] {
  const block = findBlock(textBlocks, range);
  // An empty range, one beyond the text, or one of an older text gives no rectangles rather than
  // an error.
  if (!block || range.start === range.end || !isRangeWithinTextBounds(range, block.text.length)) {
    return [];
  }
  const read = createBlockRangeReader(root, block);
  return read ? readVisibleRects(read, block, range) : [];
}
