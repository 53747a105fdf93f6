/*
 * Holds what is known of one block as a value, and computes the next value for each event: new
 * text, a checker's result or a checker's removal. All offsets in an entry refer to its snapshot,
 * so candidates and coverage move together with the text. A result is first validated against the
 * text that was examined, then carried over to the present one, and only then merged with what was
 * known. Maps are copied and not changed in place, which lets callers use their identity as a
 * cache key.
 */
import {
  isEditorProofreadingRangeProtected,
  isRangeCoveredByCheckedRanges,
  isRangeWithinTextBounds,
} from './ranges.ts';
import {
  appendCoverage,
  isValidCoverage,
  isValidIssueMatchInvalidationRange,
  rebaseCandidates,
  rebaseCoverage,
  rebaseIssueCandidates,
} from './rebase.ts';
import { diffBlockSnapshots } from './textDiff.ts';
import type {
  EditorProofreadingBlockCheck,
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCheckerResult,
  EditorProofreadingCheckRequest,
  EditorProofreadingCoverage,
  EditorProofreadingIssueCandidate,
  EditorProofreadingIssueMatch,
  EditorProofreadingRange,
} from './types.ts';

/** What the engine knows of a block. A value: every change creates a new one. */
export interface EditorProofreadingBlockEntry {
  /** The text to which all offsets refer. */
  readonly snapshot: EditorProofreadingBlockSnapshot;
  /**
   * Each list is sorted by start when a result is stored. A missing key and an empty list both
   * mean that there is nothing to show.
   */
  readonly candidatesByCheckerId: ReadonlyMap<string, readonly EditorProofreadingIssueCandidate[]>;
  /**
   * Kept apart from the candidates, because a range in which nothing was found has been examined
   * too.
   */
  readonly coverageByCheckerId: ReadonlyMap<string, readonly EditorProofreadingCoverage[]>;
  /** Has a checker's token while it examines the block. */
  readonly runTokenByCheckerId: ReadonlyMap<string, symbol>;
  /** What a checker examines next, after the run that is under way. */
  readonly pendingCheckByCheckerId: ReadonlyMap<string, EditorProofreadingBlockCheck>;
}

export function createBlockEntry(
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingBlockEntry {
  return {
    snapshot,
    candidatesByCheckerId: new Map(),
    coverageByCheckerId: new Map(),
    runTokenByCheckerId: new Map(),
    pendingCheckByCheckerId: new Map(),
  };
}

export function withEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
  value: Value,
): ReadonlyMap<string, Value> {
  return new Map(map).set(key, value);
}

export function withoutEntry<Value>(
  map: ReadonlyMap<string, Value>,
  key: string,
): ReadonlyMap<string, Value> {
  // Copies even if the key is absent, so the result is a new map in either case.
  const rest = new Map(map);
  rest.delete(key);
  return rest;
}

/** Forgets everything of one checker, so that its run under way counts for nothing. */
export function withoutChecker(
  entry: EditorProofreadingBlockEntry,
  checkerId: string,
): EditorProofreadingBlockEntry {
  return {
    ...entry,
    candidatesByCheckerId: withoutEntry(entry.candidatesByCheckerId, checkerId),
    coverageByCheckerId: withoutEntry(entry.coverageByCheckerId, checkerId),
    runTokenByCheckerId: withoutEntry(entry.runTokenByCheckerId, checkerId),
    pendingCheckByCheckerId: withoutEntry(entry.pendingCheckByCheckerId, checkerId),
  };
}

/** Carries issues and coverage over to a new version of the block's text. */
export function moveToSnapshot(
  entry: EditorProofreadingBlockEntry,
  snapshot: EditorProofreadingBlockSnapshot,
): EditorProofreadingBlockEntry {
  // The diff runs from the old text to the new one and serves both candidates and coverage, so
  // they shift in the same way.
  const diff = diffBlockSnapshots(entry.snapshot, snapshot);
  const coverage = Array.from(
    entry.coverageByCheckerId,
    ([checkerId, entries]) => [checkerId, rebaseCoverage(entries, snapshot, diff)] as const,
  );
  return {
    ...rebaseCandidates(entry, snapshot, diff),
    coverageByCheckerId: new Map(coverage),
    snapshot,
  };
}

export function isRangeCovered(
  { coverageByCheckerId }: EditorProofreadingBlockEntry,
  checkerId: string,
  range: EditorProofreadingRange,
): boolean {
  const coverage = coverageByCheckerId.get(checkerId) ?? [];
  return isRangeCoveredByCheckedRanges(
    range,
    coverage.map(({ checkedRange }) => checkedRange),
  );
}

/** Equal for candidates of the same content, whichever checker found them. */
export function buildIssueCandidateFingerprint({
  type,
  anchor: { start, end, original },
  correction,
}: EditorProofreadingIssueCandidate): string {
  // The array form keeps the fields apart: the ranges 1 to 112 and 11 to 12 would both read "1112"
  // if simply joined. Block id and hash are left out, so compare only candidates of the same block
  // and text.
  return JSON.stringify([type, start, end, original, correction]);
}

function isUsableMatch(
  match: EditorProofreadingIssueMatch,
  { text, protectedRanges }: EditorProofreadingBlockSnapshot,
): boolean {
  // Offsets from a checker may not fit its own quotation. In "the cat", a match from 4 to 7 passes
  // with the original "cat" and fails with "car". An empty range fails too, so an insertion has to
  // include a neighbouring character.
  return (
    isRangeWithinTextBounds(match, text.length) &&
    match.start < match.end &&
    text.slice(match.start, match.end) === match.original &&
    match.correction !== match.original &&
    !isEditorProofreadingRangeProtected(match, protectedRanges)
  );
}

function toCandidate(
  { type, start, end, original, correction, ...ranges }: EditorProofreadingIssueMatch,
  { blockId, hash }: EditorProofreadingBlockSnapshot,
  id: string,
): EditorProofreadingIssueCandidate {
  const { dependencyRange, invalidationRange } = ranges;
  // Absent ranges are left out of the object. The merge then takes the anchor in place of a
  // missing dependencyRange.
  return {
    id,
    type,
    anchor: { blockId, blockHash: hash, start, end, original },
    correction,
    ...(dependencyRange && { dependencyRange }),
    ...(invalidationRange && { invalidationRange }),
  };
}

/**
 * Stores what a checker found. The user may have typed on in the meantime: then the results are first
 * carried over to the present text. Issues that were known before keep their ids.
 */
export function storeCheckerResult(
  entry: EditorProofreadingBlockEntry,
  checkerId: string,
  request: EditorProofreadingCheckRequest,
  result: EditorProofreadingCheckerResult,
  createId: () => string,
): { entry: EditorProofreadingBlockEntry; isChanged: boolean } {
  // The offsets of the result refer to this text, so the validation must use it, even if the entry
  // has moved on.
  const checked = request.snapshot;
  let coverage = result.coverage.filter((each) => isValidCoverage(each, request));
  let found = result.matches
    .filter((match) => isUsableMatch(match, checked))
    .filter((match) => isValidIssueMatchInvalidationRange(match, checked))
    .map((match) => toCandidate(match, checked, createId()));
  if (checked.hash !== entry.snapshot.hash) {
    const diff = diffBlockSnapshots(checked, entry.snapshot);
    coverage = rebaseCoverage(coverage, entry.snapshot, diff);
    found = rebaseIssueCandidates(found, entry.snapshot, diff);
  }

  const examined = {
    ...entry,
    coverageByCheckerId: withEntry(
      entry.coverageByCheckerId,
      checkerId,
      appendCoverage(entry.coverageByCheckerId.get(checkerId) ?? [], coverage),
    ),
  };
  const known = entry.candidatesByCheckerId.get(checkerId) ?? [];
  // The candidate map stays the same object here, so a list cached for it remains valid. The
  // coverage is still recorded.
  if (found.length === 0 && known.length === 0) return { entry: examined, isChanged: false };

  const knownIds = new Map(known.map((each) => [buildIssueCandidateFingerprint(each), each.id]));
  // Equal matches within one result collapse into one. A match with a known fingerprint takes the
  // old id, so to callers it is still the same issue.
  const fresh = new Map(
    found.map((each) => {
      const fingerprint = buildIssueCandidateFingerprint(each);
      return [fingerprint, { ...each, id: knownIds.get(fingerprint) ?? each.id }];
    }),
  );
  const checkedRanges = coverage.map(({ checkedRange }) => checkedRange);
  // A known issue goes when its range was examined again without finding it. With a
  // dependencyRange of 4 to 8, it is dropped after a check of 0 to 20 and stays after a check of
  // 10 to 20.
  const kept = known.filter(
    (each) =>
      !fresh.has(buildIssueCandidateFingerprint(each)) &&
      !isRangeCoveredByCheckedRanges(each.dependencyRange ?? each.anchor, checkedRanges),
  );
  const candidates = [...kept, ...fresh.values()].sort((a, b) => a.anchor.start - b.anchor.start);
  const ids = new Set(known.map(({ id }) => id));
  // Equal length and only known ids mean no change. If ids 3 and 5 were known, then 3 and 7 are a
  // change despite the equal length.
  return {
    entry: {
      ...examined,
      candidatesByCheckerId: withEntry(entry.candidatesByCheckerId, checkerId, candidates),
    },
    isChanged: candidates.length !== known.length || candidates.some(({ id }) => !ids.has(id)),
  };
}
