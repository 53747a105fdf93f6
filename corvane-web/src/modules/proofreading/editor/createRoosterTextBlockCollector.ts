/*
 * Matches the paragraphs of a model to the elements or inline runs that show them, and gives each
 * text block an id that it keeps across readings where it can be recognised. The evidence is used
 * in a fixed order: remembered elements, earlier bindings, list items, positions under the root
 * and at last equal texts. These steps write into one ledger and leave alone what an earlier one
 * settled, so stronger evidence must come first. Ids then come from the element, the run or the
 * paragraph of the previous reading, which the collector keeps in its closure.
 */
import { getLiveListItemElement, isTopLevel } from 'editor-content';
import type {
  ReadonlyContentModelBlock,
  ReadonlyContentModelDocument,
  ReadonlyContentModelParagraph,
} from 'roosterjs-content-model-types';
import type { EditorProofreadingBlockKind } from '../engine/types.ts';
import {
  type ContentModelStructure,
  collectContentModelStructure,
  collectRoosterTextBlocksFromGroup,
  isSelectionOnly,
  type RoosterTextBlock,
  type TextSnapshots,
} from './contentBlocks.ts';
import {
  collectRoosterDomOwners,
  createOwnerIndexByAnchorNode,
  type DomOwner,
  findNearestOwnerIndex,
  getAnchorNodes,
  isListCaretPlaceholder,
  type OwnerIndexByAnchorNode,
  readOwnerText,
  resolveDomOwnerKind,
  toVisibleText,
} from './domOwners.ts';

/** What is certain about the element of a paragraph. */
type Resolution =
  | { readonly type: 'owner'; readonly ownerIndex: number }
  /** An empty list item: the element keeps its id, but there is nothing to draw. */
  | { readonly type: 'proofOnly'; readonly element: HTMLElement }
  | { readonly type: 'unknown' };

interface Ledger {
  /**
   * A missing entry means undecided, which later steps may fill. An unknown entry is final: the
   * evidence conflicts or leads nowhere, and no later step guesses.
   */
  readonly resolutionByParagraph: Map<ReadonlyContentModelParagraph, Resolution>;
  /**
   * Owners that no further paragraph may take, including those that two paragraphs lay claim to.
   */
  readonly reservedOwnerIndexes: Set<number>;
}

/** One reading of the editor. */
export interface Generation {
  readonly owners: readonly DomOwner[];
  readonly ownerIndexByAnchorNode: OwnerIndexByAnchorNode;
  readonly currentParagraphs: readonly ReadonlyContentModelParagraph[];
  readonly listItemParagraphGroups: ContentModelStructure['listItemParagraphGroups'];
}

interface RootInlineBinding {
  /**
   * A run has no element of its own, so its nodes are what a later reading recognises it by.
   */
  readonly nodes: readonly Node[];
  readonly identity: string;
}

interface ParagraphBinding {
  readonly identity: string;
  readonly domOwner: DomOwner | undefined;
}

export interface RoosterTextBlockCollector {
  /** Reads the model, which must be the one that the page shows. */
  collect(model: ReadonlyContentModelDocument): RoosterTextBlock[];
}

/** Uses the elements that the editor remembers for its paragraphs, where they are unambiguous. */
export function resolveCachedParagraphs(root: HTMLElement, generation: Generation): Ledger {
  const resolutionByParagraph = new Map<ReadonlyContentModelParagraph, Resolution>();
  const reservedOwnerIndexes = new Set<number>();
  const paragraphsByAnchor = new Map<number | HTMLElement, ReadonlyContentModelParagraph[]>();
  for (const paragraph of generation.currentParagraphs) {
    const { cachedElement } = paragraph;
    // An element that the editor has replaced proves nothing.
    if (!cachedElement || !root.contains(cachedElement)) continue;
    // A placeholder stands for itself and proves only which element it is. Other elements lead to
    // the nearest owner.
    const anchor = isListCaretPlaceholder(cachedElement)
      ? cachedElement
      : findNearestOwnerIndex(root, generation.ownerIndexByAnchorNode, cachedElement);
    // The element is on the page but leads to no owner, so later steps must not guess one by text.
    if (anchor === undefined) {
      resolutionByParagraph.set(paragraph, { type: 'unknown' });
      continue;
    }
    // Reserved even if a second paragraph turns up for it, or a later step could hand the disputed
    // owner to a third.
    if (typeof anchor === 'number') reservedOwnerIndexes.add(anchor);
    paragraphsByAnchor.set(anchor, [...(paragraphsByAnchor.get(anchor) ?? []), paragraph]);
  }
  for (const [anchor, paragraphs] of paragraphsByAnchor) {
    for (const paragraph of paragraphs) {
      const proof: Resolution =
        typeof anchor === 'number'
          ? { type: 'owner', ownerIndex: anchor }
          : { type: 'proofOnly', element: anchor };
      // If two paragraphs both lead to owner 3, neither gets it; a single one does.
      resolutionByParagraph.set(paragraph, paragraphs.length === 1 ? proof : { type: 'unknown' });
    }
  }
  return { resolutionByParagraph, reservedOwnerIndexes };
}

function readParagraphText({ segments }: ReadonlyContentModelParagraph): string {
  // Images and other segments without text count as nothing, so the comparison with an owner rests
  // on text alone.
  const texts = segments.map((segment) => (segment.segmentType === 'Text' ? segment.text : ''));
  return toVisibleText(texts.join(''));
}

/**
 * Both sides change together. It overwrites without a check, so callers first make sure that the
 * paragraph is undecided and the owner free.
 */
function bind(ledger: Ledger, paragraph: ReadonlyContentModelParagraph, ownerIndex: number): void {
  ledger.resolutionByParagraph.set(paragraph, { type: 'owner', ownerIndex });
  ledger.reservedOwnerIndexes.add(ownerIndex);
}

function findAnchorElement(block: ReadonlyContentModelBlock): Element | undefined {
  if (block.blockType === 'Entity') return block.wrapper;
  if ('element' in block) return block.element;
  return block.cachedElement;
}

/** Binds the paragraphs directly under the root to the elements there, if their numbers agree. */
export function applyDocumentRootBindings(
  root: HTMLElement,
  model: ReadonlyContentModelDocument,
  { owners, ownerIndexByAnchorNode }: Generation,
  ledger: Ledger,
): Ledger {
  // Covers every block at the root, tables and entities too, so that their owners don't enter the
  // count for paragraphs. An undefined member does no harm, as only numbers are looked up.
  const anchored = new Set(
    model.blocks.map((block) => {
      const element = findAnchorElement(block);
      return element && findNearestOwnerIndex(root, ownerIndexByAnchorNode, element);
    }),
  );
  const cacheless = model.blocks.filter(
    (block): block is ReadonlyContentModelParagraph =>
      block.blockType === 'Paragraph' &&
      !isSelectionOnly(block) &&
      !block.cachedElement &&
      !ledger.resolutionByParagraph.has(block),
  );
  // Entries keep the original owner index through the filters, because the ledger needs it.
  const free = [...owners.entries()].filter(
    ([index]) => !anchored.has(index) && !ledger.reservedOwnerIndexes.has(index),
  );
  const runs = free.filter(([, { type }]) => type === 'rootInlineRun');
  const elements = free.filter(
    ([, owner]) => owner.type === 'element' && isTopLevel(root, owner.element),
  );
  for (const [paragraphs, candidates] of [
    [cacheless.filter(({ isImplicit }) => isImplicit), runs],
    [cacheless.filter(({ isImplicit }) => !isImplicit), elements],
  ] as const) {
    // Each pairing stands alone: with 2 implicit paragraphs and 3 runs that one is skipped, while
    // 4 other paragraphs and 4 elements still pair by position.
    if (paragraphs.length !== candidates.length) continue;
    for (const [position, paragraph] of paragraphs.entries()) {
      const [index, owner] = candidates[position] ?? [];
      // An empty element may have no paragraph, and then the numbers agree by chance.
      if (index === undefined || !owner) continue;
      if (readParagraphText(paragraph) === readOwnerText(owner)) bind(ledger, paragraph, index);
    }
  }
  return ledger;
}

/** The core's model of a list item leads to its `li`, and from there to its text. */
function bindListItems(root: HTMLElement, generation: Generation, ledger: Ledger): void {
  for (const { listItem, paragraphs } of generation.listItemParagraphGroups) {
    const [paragraph, ...others] = paragraphs.filter((each) => !isSelectionOnly(each));
    // With several paragraphs the item alone can't tell them apart, so they are left to the later
    // steps.
    if (!paragraph || others.length > 0 || ledger.resolutionByParagraph.has(paragraph)) continue;
    const item = getLiveListItemElement(root, listItem);
    // The text may sit in a single child instead of the item itself.
    const only = item?.childElementCount === 1 ? item.firstElementChild : null;
    const candidates = [item, only].flatMap((element) => {
      const index = element ? generation.ownerIndexByAnchorNode.get(element) : undefined;
      return index === undefined || ledger.reservedOwnerIndexes.has(index) ? [] : [index];
    });
    // If both the item and its child are free owners, nothing says which one shows the paragraph.
    const [index, ...ambiguous] = candidates;
    if (index !== undefined && ambiguous.length === 0) bind(ledger, paragraph, index);
  }
}

/**
 * Binds the rest by their texts, between the neighbours that are bound already. After an undo, that
 * is the whole mail. Where equal texts leave a choice, nothing is bound.
 */
function completeResolutions(generation: Generation, ledger: Ledger): void {
  bindByText(generation, ledger, (text) => text !== '');
  // Their neighbours tell which is which. Auto-correct needs the one that the user types into next.
  bindByText(generation, ledger, (text) => text === '');
}

function bindByText(
  { owners, currentParagraphs }: Generation,
  ledger: Ledger,
  isWanted: (text: string) => boolean,
): void {
  // Looks at owners from the first index up to but not including the last, the stretch between two
  // bound neighbours.
  const bindGap = (paragraphs: ReadonlyContentModelParagraph[], from: number, to: number) => {
    if (paragraphs.length === 0) return;
    const free: { index: number; text: string }[] = [];
    for (let index = from; index < to; index += 1) {
      const owner = owners[index];
      if (owner && !ledger.reservedOwnerIndexes.has(index)) {
        const text = readOwnerText(owner);
        if (isWanted(text)) free.push({ index, text });
      }
    }
    const texts = paragraphs.map(readParagraphText);
    // Matching from the front gives each text its earliest owner, from the back its latest. Where
    // both agree there is just one choice. One "Hi" with owners 2 and 5 gets 2 one way and 5 the
    // other and stays open; two of them get 2 and 5 both ways and are bound.
    const first = matchInOrder(texts, free);
    const last = matchInOrder(texts.toReversed(), free.toReversed()).toReversed();
    for (const [position, paragraph] of paragraphs.entries()) {
      const index = first[position];
      if (index !== undefined && index === last[position]) bind(ledger, paragraph, index);
    }
  };

  let gap: ReadonlyContentModelParagraph[] = [];
  let from = 0;
  for (const paragraph of currentParagraphs) {
    const resolution = ledger.resolutionByParagraph.get(paragraph);
    if (!resolution) {
      if (!isSelectionOnly(paragraph) && isWanted(readParagraphText(paragraph))) {
        gap.push(paragraph);
      }
    } else if (resolution.type === 'owner' && resolution.ownerIndex >= from) {
      // Closes the gap at this neighbour. An owner before the start, such as 3 when the start is
      // 5, would run backwards and closes nothing; an unknown or proof-only paragraph doesn't
      // either.
      bindGap(gap, from, resolution.ownerIndex);
      gap = [];
      from = resolution.ownerIndex + 1;
    }
  }
  bindGap(gap, from, owners.length);
}

/** Returns for each text the first owner with that text behind the previous one's. */
function matchInOrder(
  texts: readonly string[],
  free: readonly { index: number; text: string }[],
): (number | undefined)[] {
  let position = 0;
  return texts.map((text) => {
    let found = position;
    while (found < free.length && free[found]?.text !== text) found += 1;
    // A text without a match leaves the position where it was, so the texts after it can still be
    // found.
    if (found < free.length) position = found + 1;
    return free[found]?.index;
  });
}

/** Reads the editor's paragraphs again and again, and recognises them. */
export function createRoosterTextBlockCollector(
  root: HTMLElement,
  {
    semanticBlockClassNames = {},
  }: { semanticBlockClassNames?: { readonly signature?: string } } = {},
): RoosterTextBlockCollector {
  // Weak, so that an element the editor has thrown away takes its id with it.
  const identityByElement = new WeakMap<HTMLElement, string>();
  const textSnapshotCache: TextSnapshots = new Map();
  let previousRootInlineBindings: readonly RootInlineBinding[] = [];
  let previousParagraphBindings = new WeakMap<ReadonlyContentModelParagraph, ParagraphBinding>();
  // Only ever rises, so a new id never repeats an old one.
  let lastId = 0;

  /** A run keeps its identity if it shares nodes with exactly one earlier run, and that with it. */
  function findRunIdentity(nodes: readonly Node[], runs: readonly DomOwner[]): string | undefined {
    const overlaps = (others: readonly Node[]) => others.some((node) => nodes.includes(node));
    const [previous, ...others] = previousRootInlineBindings.filter((each) => overlaps(each.nodes));
    if (!previous || others.length > 0) return undefined;
    // A merge shows up above as several earlier runs, a split here: if nodes x and y were one run
    // and are now two, both share with it and neither inherits its id this way.
    const successors = runs.filter((run) =>
      getAnchorNodes(run).some((node) => previous.nodes.includes(node)),
    );
    return successors.length === 1 ? previous.identity : undefined;
  }

  return {
    collect(model) {
      // Owner indexes hold for this reading only, so what is kept for the next one refers to
      // elements and nodes.
      const owners = collectRoosterDomOwners(root);
      const ownerIndexByAnchorNode = createOwnerIndexByAnchorNode(owners);
      const structure = collectContentModelStructure(model);
      const generation: Generation = {
        owners,
        ownerIndexByAnchorNode,
        currentParagraphs: structure.paragraphs,
        listItemParagraphGroups: structure.listItemParagraphGroups,
      };
      const runs = owners.filter(({ type }) => type === 'rootInlineRun');

      const ledger = resolveCachedParagraphs(root, generation);
      // Whenever the editor renders a paragraph anew, it remembers the element.
      for (const paragraph of generation.currentParagraphs) {
        const owner = previousParagraphBindings.get(paragraph)?.domOwner;
        if (owner?.type !== 'element' || ledger.resolutionByParagraph.has(paragraph)) continue;
        // The element must still be an owner in this reading, and no cached paragraph may have
        // taken it.
        const index = ownerIndexByAnchorNode.get(owner.element);
        const isFree = index !== undefined && !ledger.reservedOwnerIndexes.has(index);
        if (isFree) bind(ledger, paragraph, index);
      }
      bindListItems(root, generation, ledger);
      applyDocumentRootBindings(root, model, generation, ledger);
      completeResolutions(generation, ledger);

      const claimed = new Set<string>();
      const claim = (identity: string | undefined) => {
        // Two blocks of one reading must not share an id; the first in document order keeps it.
        if (identity === undefined || claimed.has(identity)) return undefined;
        claimed.add(identity);
        return identity;
      };
      const nextParagraphBindings = new WeakMap<ReadonlyContentModelParagraph, ParagraphBinding>();
      const nextRootInlineBindings: RootInlineBinding[] = [];

      const resolveIdentity = (
        paragraph: ReadonlyContentModelParagraph,
        modelKind: EditorProofreadingBlockKind,
      ) => {
        const resolution = ledger.resolutionByParagraph.get(paragraph);
        const domOwner = resolution?.type === 'owner' ? owners[resolution.ownerIndex] : undefined;
        const element = domOwner?.type === 'element' ? domOwner.element : undefined;
        const keyElement = resolution?.type === 'proofOnly' ? resolution.element : element;
        const inherited = keyElement
          ? identityByElement.get(keyElement)
          : domOwner?.type === 'rootInlineRun'
            ? findRunIdentity(domOwner.nodes, runs)
            : undefined;
        const before = previousParagraphBindings.get(paragraph);
        // Without an owner now, the paragraph may keep its earlier id; a change between element
        // and run doesn't carry it over.
        const isSameType = before && (!domOwner || before.domOwner?.type === domOwner.type);
        // The id of the element or run wins over that of the paragraph object, because the editor
        // can replace the object while the element stays.
        const blockId =
          claim(inherited) ??
          (isSameType ? claim(before.identity) : undefined) ??
          createId(claimed);
        if (keyElement) identityByElement.set(keyElement, blockId);
        if (domOwner?.type === 'rootInlineRun') {
          nextRootInlineBindings.push({ nodes: domOwner.nodes, identity: blockId });
        }
        nextParagraphBindings.set(paragraph, { identity: blockId, domOwner });
        // Another person's words stay untouched if either the model or the page says so.
        const kind =
          modelKind === 'paragraph' && domOwner
            ? resolveDomOwnerKind(root, domOwner, semanticBlockClassNames.signature)
            : modelKind;
        return { blockId, kind, ...(domOwner && { domOwner }) };
      };
      const createId = (taken: Set<string>) => {
        lastId += 1;
        const blockId = `editor-proofreading-block-${lastId}`;
        taken.add(blockId);
        return blockId;
      };

      const blocks = collectRoosterTextBlocksFromGroup(
        model,
        [],
        resolveIdentity,
        textSnapshotCache,
      );
      // Swapped only after the walk, since resolving identities reads the earlier bindings up to
      // the last paragraph.
      previousParagraphBindings = nextParagraphBindings;
      previousRootInlineBindings = nextRootInlineBindings;
      return blocks;
    },
  };
}
