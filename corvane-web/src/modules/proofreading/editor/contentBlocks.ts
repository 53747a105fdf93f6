/*
 * Walks a content model and turns its paragraphs into text blocks that carry canonical text, a
 * hash, protected ranges, a kind and caret offsets. One recursive walk serves both collectors
 * here, so the list of paragraphs and the text blocks come in the same order. The caller supplies
 * the identity of a paragraph through a callback, which gets the kind that the surrounding groups
 * suggest and may return another. Text that was already mapped is taken from a snapshot map that
 * the caller keeps between passes, and a pass removes the entries it did not touch.
 */
import { bodySpecialClassNames } from 'corvane-core-sdk';
import { readPreservedBlockClassName } from 'editor-content';
import type {
  ReadonlyContentModelBlock,
  ReadonlyContentModelBlockGroup,
  ReadonlyContentModelListItem,
  ReadonlyContentModelParagraph,
  ReadonlyContentModelSegment,
} from 'roosterjs-content-model-types';
import type {
  EditorProofreadingBlockKind,
  EditorProofreadingProtectedRange,
} from '../engine/types.ts';
import {
  buildBlockHash,
  buildCanonicalTextMapFromSegments,
  type CanonicalTextMap,
} from './canonicalText.ts';
import type { DomOwner } from './domOwners.ts';

/** A paragraph of the editor, with where it comes from. */
export interface RoosterTextBlock {
  readonly blockId: string;
  readonly kind: EditorProofreadingBlockKind;
  readonly text: string;
  /**
   * Covers the kind, the canonical text and the protected ranges, so neither a new id nor carets
   * borrowed from a neighbour change it.
   */
  readonly blockHash: string;
  readonly protectedRanges: readonly EditorProofreadingProtectedRange[];
  readonly textMap: CanonicalTextMap;
  /** Absent if it isn't certain which element shows the paragraph: then nothing is drawn on it. */
  readonly domOwner?: DomOwner;
  readonly paragraph: ReadonlyContentModelParagraph;
}

export interface ParagraphIdentity {
  readonly blockId: string;
  readonly kind: EditorProofreadingBlockKind;
  readonly domOwner?: DomOwner;
}

interface ParagraphTextSnapshot {
  readonly segments: readonly { readonly kind: string; readonly text?: string }[];
  readonly textMap: CanonicalTextMap;
  readonly kind: EditorProofreadingBlockKind;
  readonly blockHash: string;
}

/** Keyed by the element that shows the paragraph, or else by the paragraph. */
export type TextSnapshots = Map<object, ParagraphTextSnapshot>;

export interface TextSnapshotCache {
  readonly snapshots: TextSnapshots;
  readonly activeKeys: Set<object>;
}

const readText = (segment: ReadonlyContentModelSegment) =>
  segment.segmentType === 'Text' ? segment.text : undefined;

/** Reuses what is known of an unchanged paragraph: a long mail has thousands of them. */
export function getParagraphTextSnapshot(
  paragraph: ReadonlyContentModelParagraph,
  { kind, domOwner }: Omit<ParagraphIdentity, 'blockId'>,
  cache?: TextSnapshotCache,
): ParagraphTextSnapshot {
  const { segments } = paragraph;
  // An element can outlive a paragraph object that the editor replaces, so it is the better key.
  // An inline run has no element of its own and falls back to the paragraph.
  const key = domOwner?.type === 'element' ? domOwner.element : paragraph;
  // Marked before the lookup, because a reused snapshot returns early and would otherwise be
  // evicted at the end of the pass.
  cache?.activeKeys.add(key);
  const known = cache?.snapshots.get(key);
  // The editor changes segments in place and also replaces equal ones, so their content decides.
  const isSameText =
    known?.segments.length === segments.length &&
    known.segments.every((each, index) => {
      // A caret inside the text counts as a change: "Hello" is one segment, but "He", marker,
      // "llo" are three.
      const segment = segments[index];
      return segment && each.kind === segment.segmentType && each.text === readText(segment);
    });
  if (known && isSameText && known.kind === kind) return known;

  // If only the kind differs, the text map still holds and just the hash is computed anew.
  const textMap = known && isSameText ? known.textMap : buildCanonicalTextMapFromSegments(segments);
  const snapshot: ParagraphTextSnapshot = {
    segments: segments.map((segment) => ({ kind: segment.segmentType, text: readText(segment) })),
    textMap,
    kind,
    blockHash: buildBlockHash({
      kind,
      canonicalText: textMap.canonicalText,
      protectedRanges: textMap.protectedRanges,
    }),
  };
  cache?.snapshots.set(key, snapshot);
  return snapshot;
}

/**
 * Also true for a paragraph with no segments at all. A line break is a segment of another type, so
 * an empty line that has one still becomes a block.
 */
export const isSelectionOnly = ({ segments }: ReadonlyContentModelParagraph) =>
  segments.every(({ segmentType }) => segmentType === 'SelectionMarker');

/** What a group says about the text in it. */
function readGroupKind(
  group: ReadonlyContentModelBlockGroup,
): Exclude<EditorProofreadingBlockKind, 'paragraph'> | undefined {
  const isOtherText = (className: string | undefined) => {
    if (className === bodySpecialClassNames.quote) return 'quote';
    return className === bodySpecialClassNames.signature ? 'signature' : undefined;
  };
  switch (group.blockGroupType) {
    case 'FormatContainer':
      return group.tagName === 'blockquote'
        ? 'quote'
        : isOtherText(readPreservedBlockClassName(group.format));
    case 'TableCell':
      return isOtherText(readPreservedBlockClassName(group.format));
    // A general group holds a real element, so the search starts there and also covers its
    // ancestors. Quote is tested first, so a signature inside a quote counts as quote.
    case 'General': {
      const { element } = group;
      if (element.closest('blockquote') || element.closest(`.${bodySpecialClassNames.quote}`)) {
        return 'quote';
      }
      return element.closest(`.${bodySpecialClassNames.signature}`) ? 'signature' : undefined;
    }
    default:
      return undefined;
  }
}

/** The groups around a block, from the outermost one. */
export type GroupPath = readonly ReadonlyContentModelBlockGroup[];

/** The outermost group that isn't the user's own text decides. */
function resolveModelKind(path: GroupPath): EditorProofreadingBlockKind {
  // For a signature inside a quote the path is document, quote, signature; the document gives
  // nothing and the quote decides.
  for (const group of path) {
    const kind = readGroupKind(group);
    if (kind) return kind;
  }
  return 'paragraph';
}

/** Calls back for each paragraph in document order, including those in tables. */
function visitBlocks(
  group: ReadonlyContentModelBlockGroup,
  path: GroupPath,
  onParagraph: (paragraph: ReadonlyContentModelParagraph, path: GroupPath) => void,
  onGroup?: (group: ReadonlyContentModelBlockGroup) => void,
): void {
  onGroup?.(group);
  // A new array for each level, so a callback can keep its path while the walk goes on.
  const inner = [...path, group];
  const visit = (block: ReadonlyContentModelBlock) => {
    if (block.blockType === 'Paragraph') {
      onParagraph(block, inner);
    } else if (block.blockType === 'Table') {
      // A table is no block group and never appears in a path, so its class has to be handed down
      // to its cells.
      const tableKind = readPreservedBlockClassName(block.format);
      for (const cell of block.rows.flatMap(({ cells }) => cells)) {
        visitBlocks(tableKind ? withClassName(cell, tableKind) : cell, inner, onParagraph, onGroup);
      }
    } else if (block.blockType === 'BlockGroup') {
      // Entities and dividers match no branch, so text inside an entity never becomes a block.
      visitBlocks(block, inner, onParagraph, onGroup);
    }
  };
  for (const block of group.blocks) visit(block);
}

/** A cell of a table that is a quote or signature as a whole. */
function withClassName<Group extends ReadonlyContentModelBlockGroup & { format: object }>(
  cell: Group,
  className: string,
): Group {
  const own = readPreservedBlockClassName(cell.format);
  // The copy shares the cell's blocks, so the paragraphs stay the same objects and still work as
  // map keys. The model itself is not changed.
  return own ? cell : { ...cell, format: { ...cell.format, preservedBlockClassName: className } };
}

export interface ListItemParagraphGroup {
  readonly listItem: ReadonlyContentModelListItem;
  readonly paragraphs: readonly ReadonlyContentModelParagraph[];
}

export interface ContentModelStructure {
  readonly paragraphs: readonly ReadonlyContentModelParagraph[];
  readonly listItemParagraphGroups: readonly ListItemParagraphGroup[];
}

export function collectContentModelStructure(
  root: ReadonlyContentModelBlockGroup,
): ContentModelStructure {
  const paragraphs: ReadonlyContentModelParagraph[] = [];
  const listItemParagraphGroups: ListItemParagraphGroup[] = [];
  visitBlocks(
    root,
    [],
    (paragraph) => paragraphs.push(paragraph),
    (group) => {
      if (group.blockGroupType !== 'ListItem') return;
      const direct = group.blocks.filter((block) => block.blockType === 'Paragraph');
      listItemParagraphGroups.push({ listItem: group, paragraphs: direct });
    },
  );
  return { paragraphs, listItemParagraphGroups };
}

/** Turns the paragraphs of a group into text blocks. */
export function collectRoosterTextBlocksFromGroup(
  group: ReadonlyContentModelBlockGroup,
  path: GroupPath,
  resolveIdentity: (
    paragraph: ReadonlyContentModelParagraph,
    kind: EditorProofreadingBlockKind,
  ) => ParagraphIdentity,
  snapshots?: TextSnapshots,
): RoosterTextBlock[] {
  const cache = snapshots && { snapshots, activeKeys: new Set<object>() };
  const blocks: RoosterTextBlock[] = [];
  // Carets seen in selection-only paragraphs since the last block. One such paragraph before
  // "Hello" adds offset 0 to it; if "Hello" is the last block, one behind it adds offset 5.
  let pendingCarets = 0;
  visitBlocks(group, path, (paragraph, ancestors) => {
    if (isSelectionOnly(paragraph)) {
      pendingCarets += paragraph.segments.length;
      return;
    }
    const identity = resolveIdentity(paragraph, resolveModelKind(ancestors));
    const snapshot = getParagraphTextSnapshot(paragraph, identity, cache);
    const { textMap } = snapshot;
    // The map with added carets is a new object, so the cached one keeps the paragraph's own
    // carets only.
    blocks.push({
      ...identity,
      text: textMap.canonicalText,
      blockHash: snapshot.blockHash,
      protectedRanges: textMap.protectedRanges,
      textMap: pendingCarets > 0 ? withCarets(textMap, pendingCarets, 0) : textMap,
      paragraph,
    });
    pendingCarets = 0;
  });
  const last = blocks.at(-1);
  // Without any block there is no text to hold the carets, and they are dropped.
  if (last && pendingCarets > 0) {
    const textMap = withCarets(last.textMap, pendingCarets, last.text.length);
    blocks[blocks.length - 1] = { ...last, textMap };
  }
  // The undo history can keep old elements alive, which the cache must not follow.
  for (const key of cache?.snapshots.keys() ?? []) {
    // A pass over part of the model would drop the entries of the rest, so a snapshot map belongs
    // to one root.
    if (!cache?.activeKeys.has(key)) cache?.snapshots.delete(key);
  }
  return blocks;
}

/** Carets of an empty paragraph belong to the text beside it. */
function withCarets(textMap: CanonicalTextMap, count: number, offset: number): CanonicalTextMap {
  const carets = new Array<number>(count).fill(offset);
  const { selectionOffsets } = textMap;
  return {
    ...textMap,
    selectionOffsets:
      offset === 0 ? [...carets, ...selectionOffsets] : [...selectionOffsets, ...carets],
  };
}
