import { isEditorProofreadingRangeOverlapped } from './ranges.ts';
import type { EditorProofreadingIssueCandidate, EditorProofreadingIssueType } from './types.ts';

/** Of two overlapping issues the one with the lower number is shown. */
const CORRECTNESS_PUBLICATION_PRIORITY: Readonly<
  Record<Exclude<EditorProofreadingIssueType, 'CLARITY'>, number>
> = {
  GRAMMAR: 0,
  englishPronounCapitalization: 1,
  sentenceInitialCapitalization: 2,
};

interface Entry {
  readonly candidate: EditorProofreadingIssueCandidate;
  readonly index: number;
}

interface SelectionState {
  readonly count: number;
  readonly totalLength: number;
  /** Ascending. */
  readonly selectedIndexes: readonly number[];
}

const emptyState: SelectionState = { count: 0, totalLength: 0, selectedIndexes: [] };

const isOverlapping = (a: Entry, b: Entry) =>
  isEditorProofreadingRangeOverlapped(a.candidate.anchor, b.candidate.anchor);

/** Returns the ids of the issues that aren't shown because others overlap them. */
export function getSuppressedCandidateIds(
  candidates: readonly EditorProofreadingIssueCandidate[],
): ReadonlySet<string> {
  const entries = candidates.map((candidate, index) => ({ candidate, index }));
  const blocks = Map.groupBy(entries, ({ candidate }) => candidate.anchor.blockId).values();
  const suppressed = blocks.flatMap((block) => {
    const correctness = block.filter(({ candidate }) => candidate.type !== 'CLARITY');
    const shownIndexes = selectPrioritizedCorrectnessSurvivors(correctness);
    const shown = correctness.filter(({ index }) => shownIndexes.has(index));
    return block.filter((entry) =>
      entry.candidate.type === 'CLARITY'
        ? shown.some((other) => isOverlapping(entry, other))
        : !shownIndexes.has(entry.index),
    );
  });
  return new Set(suppressed.map(({ candidate }) => candidate.id));
}

/** Chooses layer by layer; only a shown issue holds back those of lower layers. */
function selectPrioritizedCorrectnessSurvivors(entries: readonly Entry[]): ReadonlySet<number> {
  const shown: Entry[] = [];
  for (const layer of getCorrectnessPriorityGroups(entries)) {
    const free = layer.filter((entry) => !shown.some((other) => isOverlapping(entry, other)));
    const selected = selectCorrectnessSurvivorIndexes(free);
    shown.push(...free.filter(({ index }) => selected.has(index)));
  }
  return new Set(shown.map(({ index }) => index));
}

function getCorrectnessPriorityGroups(entries: readonly Entry[]): readonly Entry[][] {
  const layers = Map.groupBy(entries, ({ candidate: { type } }) =>
    type === 'CLARITY' ? Number.POSITIVE_INFINITY : CORRECTNESS_PUBLICATION_PRIORITY[type],
  );
  return [...layers].sort(([a], [b]) => a - b).map(([, layer]) => layer);
}

/** Finds the largest set of issues that don't overlap, by the best choice up to each issue's end. */
function selectCorrectnessSurvivorIndexes(entries: readonly Entry[]): ReadonlySet<number> {
  const sorted = entries.toSorted(
    (a, b) =>
      a.candidate.anchor.end - b.candidate.anchor.end ||
      a.candidate.anchor.start - b.candidate.anchor.start ||
      a.index - b.index,
  );
  const best: SelectionState[] = [];
  for (const [position, entry] of sorted.entries()) {
    const compatible = best[findPreviousCompatibleIndex(sorted, position)] ?? emptyState;
    const taken = createTakeState(compatible, entry);
    const skipped = best[position - 1] ?? emptyState;
    best.push(isSelectionStateBetter(taken, skipped) ? taken : skipped);
  }
  return new Set(best.at(-1)?.selectedIndexes);
}

function findPreviousCompatibleIndex(sorted: readonly Entry[], currentIndex: number): number {
  const start = sorted[currentIndex]?.candidate.anchor.start ?? 0;
  return sorted.findLastIndex(
    ({ candidate }, index) => index < currentIndex && candidate.anchor.end <= start,
  );
}

function createTakeState(
  { count, totalLength, selectedIndexes }: SelectionState,
  { candidate: { anchor }, index }: Entry,
): SelectionState {
  return {
    count: count + 1,
    totalLength: totalLength + anchor.end - anchor.start,
    selectedIndexes: [...selectedIndexes, index].sort((a, b) => a - b),
  };
}

/** More issues are better, then more text, then the earlier ones. */
function isSelectionStateBetter(candidate: SelectionState, current: SelectionState): boolean {
  if (candidate.count !== current.count) return candidate.count > current.count;
  if (candidate.totalLength !== current.totalLength) {
    return candidate.totalLength > current.totalLength;
  }
  const difference = candidate.selectedIndexes
    .map((index, position) => index - (current.selectedIndexes[position] ?? 0))
    .find((each) => each !== 0);
  return difference !== undefined && difference < 0;
}
