/*
 * Keeps one immutable entry for each block and replaces it whenever text, results or run state
 * change. Block changes first move the entry to the new text, and then either queue a check behind
 * the checker's run or start a new run through the task slices. A token in the entry ties a run to
 * its block, so a late result is stored only while that token is still there. Storing a result
 * frees the checker and releases its queued check. Changes to the candidates raise one shared
 * flag, which the notification lowers before it calls the listeners.
 */
import type { EitherResult } from 'corvane-err-utils';
import {
  buildIssueCandidateFingerprint,
  createBlockEntry,
  type EditorProofreadingBlockEntry,
  isRangeCovered,
  moveToSnapshot,
  storeCheckerResult,
  withEntry,
  withoutChecker,
  withoutEntry,
} from './blockEntry.ts';
import { FULL_BLOCK_CHECK_KIND, isRealtimeCheckableBlock } from './checkKinds.ts';
import { mergePendingCheck } from './mergePendingCheck.ts';
import { TaskSlices } from './TaskSlices.ts';
import type {
  EditorProofreadingBlockChanges,
  EditorProofreadingBlockCheck,
  EditorProofreadingBlockSnapshot,
  EditorProofreadingChecker,
  EditorProofreadingCheckerResult,
  EditorProofreadingCheckRequest,
  EditorProofreadingIssueCandidate,
} from './types.ts';

interface CheckerEntry {
  readonly checker: EditorProofreadingChecker;
  readonly enabled: boolean;
}

/**
 * Runs the checkers over changed blocks, and keeps what they found while the text is edited. Ranges
 * that a checker has examined aren't sent to it again.
 */
export class EditorProofreadingCheckEngine {
  #blocksById = new Map<string, EditorProofreadingBlockEntry>();
  /**
   * The order decides which of two equal candidates is shown. Switching a checker replaces the
   * list but keeps this order.
   */
  #checkerEntries: readonly CheckerEntry[];
  /** The candidates of unchanged blocks, which are read after every change of another one. */
  readonly #candidateLists = new WeakMap<
    EditorProofreadingBlockEntry['candidatesByCheckerId'],
    readonly EditorProofreadingIssueCandidate[]
  >();
  readonly #listeners = new Set<() => void>();
  readonly #slices = new TaskSlices();
  readonly #stopFollowingCheckers: readonly (() => void)[];
  #disposed = false;
  /**
   * Raised by changes that listeners must hear of and lowered in #notify, so several changes in
   * between make one call.
   */
  #hasPendingCandidatesChanged = false;
  #lastCandidateId = 0;

  /** Of two checkers that find the same issue, the first one's is shown. */
  constructor(
    checkers: readonly EditorProofreadingChecker[],
    initialEnabledCheckerIds: readonly string[],
  ) {
    this.#checkerEntries = checkers.map((checker) => ({
      checker,
      enabled: initialEnabledCheckerIds.includes(checker.id),
    }));
    // A checker without isAvailable adds nothing to the list. When one becomes unavailable, its
    // candidates stay; when it becomes available, the blocks are examined as far as they aren't
    // covered yet.
    this.#stopFollowingCheckers = checkers.flatMap(
      ({ id, isAvailable }) =>
        isAvailable?.subscribe(() => {
          if (isAvailable.getValue()) this.#startFullBlockRuns(id);
        }) ?? [],
    );
  }

  /** Calls the listener once after each batch of changes. Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void {
    this.#listeners.add(listener);
    return () => {
      this.#listeners.delete(listener);
    };
  }

  /** Returns whether the candidates changed, in which case the listeners were called. */
  applyBlockChanges({ dropBlockIds, checks }: EditorProofreadingBlockChanges): boolean {
    if (this.#disposed) return false;
    // Drops come first, so a block id that is in both lists starts again with a new entry, without
    // its old coverage or candidates.
    for (const blockId of dropBlockIds) this.#dropBlock(blockId);
    for (const check of checks) this.#takeCheck(check);
    return this.#notify();
  }

  /** Removes a candidate and its equals of other checkers. Returns whether it was there. */
  dropEquivalentCandidates(candidateId: string): boolean {
    const found = this.#findCandidate(candidateId);
    if (!found) return false;
    const { entry, fingerprint } = found;
    // The fingerprint holds no block id, so the comparison stays within the entry where the
    // candidate was found.
    const remaining = Array.from(
      entry.candidatesByCheckerId,
      ([checkerId, candidates]) =>
        [
          checkerId,
          candidates.filter((each) => buildIssueCandidateFingerprint(each) !== fingerprint),
        ] as const,
    );
    // Coverage stays as it is. The range still counts as examined, so the dropped issue isn't
    // looked for again in unchanged text.
    this.#setEntry({ ...entry, candidatesByCheckerId: new Map(remaining) });
    this.#hasPendingCandidatesChanged = true;
    return this.#notify();
  }

  /** The order of the blocks has no meaning. */
  getCandidatesByBlock(): ReadonlyMap<string, readonly EditorProofreadingIssueCandidate[]> {
    return new Map(
      Array.from(this.#blocksById, ([blockId, entry]) => [blockId, this.#listCandidates(entry)]),
    );
  }

  /** Switches these checkers on and all others off. */
  setEnabledCheckers(checkerIds: readonly string[]): void {
    for (const { checker } of this.#checkerEntries) {
      // Ids that belong to no checker have no effect. The notification waits until all checkers
      // are switched, so listeners don't see a state halfway.
      this.#applyCheckerEnabledState(checker.id, checkerIds.includes(checker.id));
    }
    this.#notify();
  }

  dispose(): void {
    // A check that is already awaited can't be stopped here. When it returns, it finds no entry in
    // the emptied map and its result is ignored.
    this.#disposed = true;
    for (const stop of this.#stopFollowingCheckers) stop();
    this.#slices.dispose();
    this.#listeners.clear();
    this.#blocksById = new Map();
  }

  #applyCheckerEnabledState(checkerId: string, enabled: boolean): void {
    const current = this.#findChecker(checkerId);
    if (this.#disposed || !current || current.enabled === enabled) return;
    this.#checkerEntries = this.#checkerEntries.map((each) =>
      each === current ? { ...each, enabled } : each,
    );
    this.#hasPendingCandidatesChanged = true;
    // Switching on starts from empty coverage, because switching off removed it along with the
    // candidates. Replacing the value of an existing key while the map is iterated is fine: the
    // key keeps its place and isn't visited twice.
    if (enabled) this.#startFullBlockRuns(checkerId);
    else
      for (const entry of this.#blocksById.values())
        this.#setEntry(withoutChecker(entry, checkerId));
  }

  /** Examines what a checker hasn't examined yet: after it was switched on, or works again. */
  #startFullBlockRuns(checkerId: string): void {
    const current = this.#findChecker(checkerId);
    if (!current?.enabled || !current.checker.checkKinds.includes(FULL_BLOCK_CHECK_KIND)) return;
    // Iterates over a copy, since starting a run replaces entries and may call the checker at
    // once.
    for (const { snapshot, runTokenByCheckerId } of [...this.#blocksById.values()]) {
      // A block that this checker is examining is skipped, and no full check is queued for it.
      if (runTokenByCheckerId.has(checkerId)) continue;
      const range = { start: 0, end: snapshot.text.length };
      this.#startRunUnlessCovered(current.checker, { snapshot, range, scope: 'block' });
    }
  }

  #dropBlock(blockId: string): void {
    const entry = this.#blocksById.get(blockId);
    if (!entry) return;
    if (hasCandidates(entry)) this.#hasPendingCandidatesChanged = true;
    // The run tokens go with the entry. If the same id comes back later, its new entry doesn't
    // know the old token, so an old result can't get in.
    this.#blocksById.delete(blockId);
  }

  #takeCheck(check: EditorProofreadingBlockCheck): void {
    const { request, kind } = check;
    // A paragraph that has become a quote is another person's text.
    if (!isRealtimeCheckableBlock(request.snapshot)) {
      this.#dropBlock(request.snapshot.blockId);
      return;
    }
    // Must come before the checkers: coverage has to refer to the new text before the range of the
    // request is compared with it.
    this.#takeSnapshot(request.snapshot);
    for (const { checker, enabled } of this.#checkerEntries) {
      // Read again for each checker, because the previous round may have replaced the entry.
      // Spreading an older one would lose the token or queued check that was just stored.
      const entry = this.#blocksById.get(request.snapshot.blockId);
      if (!entry || !enabled || !checker.checkKinds.includes(kind)) continue;
      // A checker has at most one run for a block. Further checks are merged into a single queued
      // one, however many arrive meanwhile.
      if (entry.runTokenByCheckerId.has(checker.id)) {
        const pending = entry.pendingCheckByCheckerId.get(checker.id);
        const merged = pending ? mergePendingCheck(pending, check) : check;
        this.#setEntry({
          ...entry,
          pendingCheckByCheckerId: withEntry(entry.pendingCheckByCheckerId, checker.id, merged),
        });
      } else {
        this.#startRunUnlessCovered(checker, request);
      }
    }
  }

  #takeSnapshot(snapshot: EditorProofreadingBlockSnapshot): void {
    const entry = this.#blocksById.get(snapshot.blockId);
    if (!entry) {
      this.#setEntry(createBlockEntry(snapshot));
    } else if (entry.snapshot.hash !== snapshot.hash) {
      // Anchors carry the hash of the present text, so every one of them changes.
      if (hasCandidates(entry)) this.#hasPendingCandidatesChanged = true;
      this.#setEntry(moveToSnapshot(entry, snapshot));
    }
  }

  #startRunUnlessCovered(
    checker: EditorProofreadingChecker,
    request: EditorProofreadingCheckRequest,
  ): void {
    const entry = this.#blocksById.get(request.snapshot.blockId);
    if (!entry || isRangeCovered(entry, checker.id, request.range)) return;
    // Two symbols are never equal, even with the same description, so each run can be told from
    // earlier runs of the same checker.
    const token = Symbol(checker.id);
    // The token has to be stored before the task is handed over. The slices may run the task
    // immediately, and #run gives up if it doesn't find its token.
    this.#setEntry({
      ...entry,
      runTokenByCheckerId: withEntry(entry.runTokenByCheckerId, checker.id, token),
    });
    this.#slices.run(() => void this.#run(checker, request, token));
  }

  async #run(
    checker: EditorProofreadingChecker,
    request: EditorProofreadingCheckRequest,
    token: symbol,
  ): Promise<void> {
    const { blockId } = request.snapshot;
    // The task may have waited for a later slice, and the block may be gone or the checker
    // switched off by now. This saves a needless check.
    if (!this.#getCurrentBlockEntry(blockId, checker.id, token)) return;
    const result = await checker.check(request);
    // Looks the entry up again after the wait, so that the result is added to the present entry
    // and not to the one from before the check.
    const entry = this.#getCurrentBlockEntry(blockId, checker.id, token);
    if (entry) this.#takeResult(entry, checker, request, result);
  }

  /** Returns nothing if the block is gone, the checker was switched off or a newer run started. */
  #getCurrentBlockEntry(
    blockId: string,
    checkerId: string,
    token: symbol,
  ): EditorProofreadingBlockEntry | undefined {
    const entry = this.#blocksById.get(blockId);
    return entry?.runTokenByCheckerId.get(checkerId) === token ? entry : undefined;
  }

  #takeResult(
    entry: EditorProofreadingBlockEntry,
    checker: EditorProofreadingChecker,
    request: EditorProofreadingCheckRequest,
    result: EitherResult<EditorProofreadingCheckerResult>,
  ): void {
    // Without the token the checker is free again; if it stayed, later checks of this block would
    // only be queued.
    const idle = {
      ...entry,
      runTokenByCheckerId: withoutEntry(entry.runTokenByCheckerId, checker.id),
    };
    if (result.isOk()) {
      // Ids come from the engine's one counter, so they are unique across blocks and checkers.
      const stored = storeCheckerResult(idle, checker.id, request, result.value, () =>
        this.#createCandidateId(),
      );
      this.#setEntry(stored.entry);
      if (stored.isChanged) this.#notifySoon();
    } else {
      // A failure adds no coverage, so a later request for the same range is sent again. Earlier
      // candidates stay.
      this.#setEntry(idle);
    }
    // Comes after the result is stored, so that a queued check whose range this run has covered is
    // left out.
    this.#schedulePendingChecker(checker, request.snapshot.blockId);
  }

  #schedulePendingChecker(checker: EditorProofreadingChecker, blockId: string): void {
    const entry = this.#blocksById.get(blockId);
    const pending = entry?.pendingCheckByCheckerId.get(checker.id);
    if (!entry || !pending) return;
    // Taken out of the queue before its text is compared, so an outdated check doesn't stay
    // behind.
    this.#setEntry({
      ...entry,
      pendingCheckByCheckerId: withoutEntry(entry.pendingCheckByCheckerId, checker.id),
    });
    // What this leaves out is found when the paragraph is reviewed after a pause.
    if (pending.request.snapshot.hash !== entry.snapshot.hash) return;
    this.#startRunUnlessCovered(checker, pending.request);
  }

  #listCandidates({
    candidatesByCheckerId,
  }: EditorProofreadingBlockEntry): readonly EditorProofreadingIssueCandidate[] {
    // The map itself is the cache key. This works because candidate maps are replaced and never
    // changed in place; a change in place would leave an outdated list here.
    const known = this.#candidateLists.get(candidatesByCheckerId);
    if (known) return known;
    const candidates = new Map<string, EditorProofreadingIssueCandidate>();
    for (const { checker } of this.#checkerEntries) {
      for (const candidate of candidatesByCheckerId.get(checker.id) ?? []) {
        const fingerprint = buildIssueCandidateFingerprint(candidate);
        if (!candidates.has(fingerprint)) candidates.set(fingerprint, candidate);
      }
    }
    const list = [...candidates.values()];
    this.#candidateLists.set(candidatesByCheckerId, list);
    return list;
  }

  #findCandidate(
    candidateId: string,
  ): { entry: EditorProofreadingBlockEntry; fingerprint: string } | undefined {
    for (const entry of this.#blocksById.values()) {
      const candidate = [...entry.candidatesByCheckerId.values()]
        .flat()
        .find(({ id }) => id === candidateId);
      if (candidate) return { entry, fingerprint: buildIssueCandidateFingerprint(candidate) };
    }
    return undefined;
  }

  #findChecker(checkerId: string): CheckerEntry | undefined {
    return this.#checkerEntries.find(({ checker }) => checker.id === checkerId);
  }

  #setEntry(entry: EditorProofreadingBlockEntry): void {
    this.#blocksById.set(entry.snapshot.blockId, entry);
  }

  #createCandidateId(): string {
    this.#lastCandidateId += 1;
    // The first id is "proofreading-issue-1". Numbers may be skipped, since a match that turns out
    // to be known already has used one up.
    return `proofreading-issue-${this.#lastCandidateId}`;
  }

  /** Results that arrive together lead to one notification. */
  #notifySoon(): void {
    // A raised flag means that a notification is already on its way, from a microtask or at the
    // end of the present batch.
    if (this.#hasPendingCandidatesChanged) return;
    this.#hasPendingCandidatesChanged = true;
    queueMicrotask(() => this.#notify());
  }

  #notify(): boolean {
    if (this.#disposed || !this.#hasPendingCandidatesChanged) return false;
    // Lowered before the calls, so that a change made by a listener raises it again and isn't
    // lost. The copy of the listeners keeps the round unaffected by those who subscribe or
    // unsubscribe during it.
    this.#hasPendingCandidatesChanged = false;
    for (const listener of [...this.#listeners]) listener();
    return true;
  }
}

/**
 * The size of the map isn't enough, because a checker may have an empty list after its last
 * candidate was removed.
 */
function hasCandidates({ candidatesByCheckerId }: EditorProofreadingBlockEntry): boolean {
  return candidatesByCheckerId.values().some((candidates) => candidates.length > 0);
}
