import {
  EDITOR_PROOFREADING_CHECK_KIND_SCOPE,
  FULL_BLOCK_CHECK_KIND,
  SENTENCE_COMPLETED_CHECK_KIND,
} from './checkKinds.ts';
import { diffBlockSnapshots, moveRangeOverDiff } from './textDiff.ts';
import type {
  EditorProofreadingBlockCheck,
  EditorProofreadingCheckKind,
  EditorProofreadingCheckRequest,
  EditorProofreadingRange,
} from './types.ts';

/** Joins a waiting check with a newer one of the same block. It never becomes weaker by that. */
export function mergePendingCheck(
  first: EditorProofreadingBlockCheck,
  second: EditorProofreadingBlockCheck,
): EditorProofreadingBlockCheck {
  const { snapshot } = second.request;
  const includesFragment = [first, second].some(
    ({ request }) => request.includeTrailingSentenceFragment,
  );
  const kind = mergeKinds(first.kind, second.kind, includesFragment);
  return {
    kind,
    request: {
      snapshot,
      range:
        kind === FULL_BLOCK_CHECK_KIND
          ? { start: 0, end: snapshot.text.length }
          : joinRanges(first.request, second.request),
      scope: EDITOR_PROOFREADING_CHECK_KIND_SCOPE[kind],
      ...(includesFragment && { includeTrailingSentenceFragment: true }),
    },
  };
}

function mergeKinds(
  first: EditorProofreadingCheckKind,
  second: EditorProofreadingCheckKind,
  includesFragment: boolean,
): EditorProofreadingCheckKind {
  if (first === FULL_BLOCK_CHECK_KIND || second === FULL_BLOCK_CHECK_KIND) {
    return FULL_BLOCK_CHECK_KIND;
  }
  return includesFragment ? SENTENCE_COMPLETED_CHECK_KIND : second;
}

/** The older range first moves to the newer text. */
function joinRanges(
  older: EditorProofreadingCheckRequest,
  newer: EditorProofreadingCheckRequest,
): EditorProofreadingRange {
  const range =
    older.snapshot.hash === newer.snapshot.hash
      ? older.range
      : moveRangeOverDiff(older.range, diffBlockSnapshots(older.snapshot, newer.snapshot));
  return {
    start: Math.min(range.start, newer.range.start),
    end: Math.max(range.end, newer.range.end),
  };
}
