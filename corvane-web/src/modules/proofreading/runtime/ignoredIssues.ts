import { rebaseTextAnchor } from '../engine/rebase.ts';
import { diffEditorProofreadingTextRange } from '../engine/textDiff.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingIssueType,
  EditorProofreadingTextAnchor,
} from '../engine/types.ts';
import type { BlocksById } from './caretScopes.ts';
import type { EditorProofreadingTextPatch } from './types.ts';

export type IssuePublicationDomain = 'correctness' | 'clarity';

/** An ignored issue stays hidden when another checker finds the same. */
export function getIssuePublicationDomain(
  type: EditorProofreadingIssueType,
): IssuePublicationDomain {
  return type === 'CLARITY' ? 'clarity' : 'correctness';
}

export interface IgnoredIssueDecision {
  readonly domain: IssuePublicationDomain;
  readonly anchor: EditorProofreadingTextAnchor;
}

export function buildIssueFingerprint({
  domain,
  anchor: { blockId, blockHash, start, end, original },
}: IgnoredIssueDecision): string {
  return JSON.stringify([domain, blockId, blockHash, start, end, original]);
}

type WrittenPatch = Pick<EditorProofreadingTextPatch, 'anchor' | 'correction'>;

interface BlockChanges {
  readonly removedBlockIds: readonly string[];
  readonly changedBlocks: readonly EditorProofreadingBlockSnapshot[];
  readonly newBlocks: readonly EditorProofreadingBlockSnapshot[];
  readonly previousBlocks: BlocksById;
  /** The corrections that made the change, if it was several at once. */
  readonly patches?: readonly WrittenPatch[];
}

/**
 * An undo replaces every block: most of them by an equal one, and the one that it is about by one
 * with another text.
 */
function findReplacement(
  removed: EditorProofreadingBlockSnapshot,
  { removedBlockIds, newBlocks, previousBlocks }: BlockChanges,
): EditorProofreadingBlockSnapshot | undefined {
  const [equal, ...others] = newBlocks.filter(
    ({ text, hash }) => hash === removed.hash && text === removed.text,
  );
  if (equal) return others.length === 0 ? equal : undefined;

  const removedHashes = new Set(removedBlockIds.map((id) => previousBlocks.get(id)?.hash));
  const newHashes = new Set(newBlocks.map(({ hash }) => hash));
  const isOnlyOne = [...removedHashes].filter((hash) => hash && !newHashes.has(hash)).length === 1;
  const [edited, ...rest] = newBlocks.filter(({ hash }) => !removedHashes.has(hash));
  return isOnlyOne && rest.length === 0 ? edited : undefined;
}

/** Moves an anchor over each correction by itself: one diff of them all would include what is between. */
function rebaseOverPatches(
  anchor: EditorProofreadingTextAnchor,
  previous: EditorProofreadingBlockSnapshot,
  next: EditorProofreadingBlockSnapshot,
  patches: readonly WrittenPatch[],
): EditorProofreadingTextAnchor | undefined {
  let { text } = previous;
  let moved: EditorProofreadingTextAnchor | undefined = anchor;
  // From the end on, so that the places of the others stay right.
  for (const patch of patches.toSorted((a, b) => b.anchor.start - a.anchor.start)) {
    const { start, end } = patch.anchor;
    const rangeAfter = { start, end: start + patch.correction.length };
    text = text.slice(0, start) + patch.correction + text.slice(end);
    const diff = { rangeBefore: { start, end }, rangeAfter, delta: rangeAfter.end - end };
    moved = moved && rebaseTextAnchor(moved, { ...next, text, protectedRanges: [] }, diff);
  }
  return patches.length > 0 && text === next.text ? moved : undefined;
}

/** Moves the decisions along with their text. One whose text was edited is dropped. */
export function rebaseDecisions(
  decisions: readonly IgnoredIssueDecision[],
  changes: BlockChanges,
): IgnoredIssueDecision[] {
  const { removedBlockIds, changedBlocks, previousBlocks } = changes;
  return decisions.flatMap((decision) => {
    const { anchor } = decision;
    const previous = previousBlocks.get(anchor.blockId);
    const isRemoved = removedBlockIds.includes(anchor.blockId);
    const next = isRemoved
      ? previous && findReplacement(previous, changes)
      : changedBlocks.find(({ blockId }) => blockId === anchor.blockId);
    if (!next) return isRemoved ? [] : decision;
    if (!previous) return [];
    const patches = changes.patches?.filter((each) => each.anchor.blockId === anchor.blockId) ?? [];
    const diff = diffEditorProofreadingTextRange(previous.text, next.text);
    const moved =
      rebaseTextAnchor(anchor, next, diff) ?? rebaseOverPatches(anchor, previous, next, patches);
    return moved ? { ...decision, anchor: { ...moved, blockId: next.blockId } } : [];
  });
}
