/*
 * Keeps the issues of one editor in step with its text. Snapshot requests and corrections made
 * here both lead to `applyTextIndex`, which compares the blocks with the last known ones, moves
 * the ignored decisions along and gives the engine the dropped blocks and the new checks. When the
 * engine publishes, `republish` puts its candidates in text order, leaves out suppressed and
 * ignored ones and sets the value that subscribers read. The caret scopes of the last snapshot are
 * kept to notice when the caret leaves a word, sentence or paragraph.
 */
import { ReactiveModel } from 'corvane-utils';
import type { EditorProofreadingRuntime } from '../editor/types.ts';
import { EditorProofreadingCheckEngine } from '../engine/CheckEngine.ts';
import { SENTENCE_COMPLETED_CHECK_KIND } from '../engine/checkKinds.ts';
import {
  createParagraphSentenceChecks,
  resolveLatestParagraphBlock,
} from '../engine/paragraphChecks.ts';
import { getSuppressedCandidateIds } from '../engine/suppression.ts';
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCaretScope,
  EditorProofreadingChecker,
  EditorProofreadingIssueCandidate,
  EditorProofreadingTrigger,
} from '../engine/types.ts';
import { buildAcceptAllTextPatches } from './acceptAllTextPatches.ts';
import {
  type BlocksById,
  getCaretParagraph,
  getCaretSentence,
  getCaretWord,
} from './caretScopes.ts';
import { collectBlockChecks, collectLeftScopeCheck } from './collectBlockChecks.ts';
import {
  buildIssueFingerprint,
  getIssuePublicationDomain,
  type IgnoredIssueDecision,
  rebaseDecisions,
} from './ignoredIssues.ts';
import type {
  EditorProofreadingApplyAdapter,
  EditorProofreadingDiagnosticState,
  EditorProofreadingEditorContext,
  EditorProofreadingIssue,
  EditorProofreadingSnapshotRequest,
  EditorProofreadingTextIndex,
  EditorProofreadingTextPatch,
} from './types.ts';

/**
 * One shared object serves as the start value, so it must not be mutated. `replaceAll` sets a new
 * state instead.
 */
export const EMPTY_DIAGNOSTIC_STATE: EditorProofreadingDiagnosticState = {
  issues: [],
  issueCandidateById: new Map(),
};

export interface EditorProofreadingRuntimeOptions {
  readonly checkers: readonly EditorProofreadingChecker[];
  readonly initialEnabledCheckerIds: readonly string[];
  readonly editorContext: EditorProofreadingEditorContext;
  readonly applyAdapter: EditorProofreadingApplyAdapter;
}

function toDecision({
  type,
  anchor,
}: Pick<EditorProofreadingIssue, 'type' | 'anchor'>): IgnoredIssueDecision {
  // The anchor is copied, so a stored decision doesn't share an object with the published issue.
  return { domain: getIssuePublicationDomain(type), anchor: { ...anchor } };
}

/** Publishes the issues of one editor while its text changes, and carries out what users decide. */
export class EditorProofreadingRuntimeReactiveModel
  extends ReactiveModel<EditorProofreadingDiagnosticState>
  implements EditorProofreadingRuntime
{
  readonly #options: EditorProofreadingRuntimeOptions;
  readonly #checkEngine: EditorProofreadingCheckEngine;
  readonly #stopReactive: () => void;
  #deactivated = false;
  /** In the order of the text. */
  #knownBlocks: BlocksById = new Map();
  /**
   * These three belong to the last snapshot and are `undefined` if the caret was in no block that
   * is checked in real time.
   */
  #previousCaretWord: EditorProofreadingCaretScope | undefined;
  #previousCaretSentence: EditorProofreadingCaretScope | undefined;
  #previousCaretParagraph: EditorProofreadingCaretScope | undefined;
  /**
   * The caret's paragraph when a review was asked for. The next `paragraphSettled` check uses it
   * up.
   */
  #pendingParagraphReviewTarget: EditorProofreadingCaretScope | undefined;
  #ignoredIssueDecisions: readonly IgnoredIssueDecision[] = [];

  constructor(options: EditorProofreadingRuntimeOptions) {
    super({ initValue: EMPTY_DIAGNOSTIC_STATE });
    this.#options = options;
    this.#checkEngine = new EditorProofreadingCheckEngine(
      options.checkers,
      options.initialEnabledCheckerIds,
    );
    // Stays last, because the callbacks read the options and the engine.
    this.#stopReactive = this.startReactive();
  }

  /** Returns a function that ends both subscriptions. */
  startReactive(): () => void {
    const stopFollowingEngine = this.#checkEngine.subscribe(() => this.republish());
    const stopFollowingEditor = this.#options.editorContext.subscribe((request) =>
      this.check(request),
    );
    return () => {
      stopFollowingEditor();
      stopFollowingEngine();
    };
  }

  acceptIssue(issueId: string): void {
    this.#catchUp();
    // Looked up after the catch-up, which may have replaced the issues. An id that is gone by then
    // does nothing.
    const candidate = this.value.issueCandidateById.get(issueId);
    if (!candidate) return;
    const { applied, textIndex } = this.#options.applyAdapter.replaceText(candidate);
    // A correction that couldn't be written would otherwise stay on offer, so the engine gives up
    // its candidates.
    if (!applied) this.#checkEngine.dropEquivalentCandidates(candidate.id);
    this.applyTextIndex(textIndex ?? this.#options.editorContext.getTextIndex(), {
      trigger: 'contentChanged',
    });
  }

  acceptAllIssues(): void {
    this.#catchUp();
    const { patches, records } = buildAcceptAllTextPatches(this.value);
    if (patches.length === 0) return;
    const result = this.#options.applyAdapter.replaceTextPatches(patches);
    // An issue that only overlaps another one stays, for the user to decide.
    const refused = [...records, ...result.records].filter(
      ({ reason }) => reason !== 'overlappedRange',
    );
    const dropped = refused.filter(({ patch }) =>
      this.#checkEngine.dropEquivalentCandidates(patch.candidateId),
    );
    if (result.textIndex) {
      // `patches` tells the rebasing what has been written, so the ones that the adapter skipped
      // must not be among them. With two patches and a record for the second, only the first is
      // passed on.
      const skipped = new Set(result.records.map(({ patch }) => patch.candidateId));
      this.applyTextIndex(result.textIndex, {
        trigger: 'contentChanged',
        patches: patches.filter(({ candidateId }) => !skipped.has(candidateId)),
      });
    } else if (dropped.length > 0) {
      this.applyTextIndex(this.#options.editorContext.getTextIndex(), {
        trigger: 'contentChanged',
      });
    }
  }

  /** Hides an issue for good, unless its text is edited. */
  ignoreIssue(issueId: string): void {
    const issue = this.value.issues.find(({ id }) => id === issueId);
    if (!issue) return;
    const decision = toDecision(issue);
    // Ignoring goes by fingerprint and not by id, so the same issue stays hidden when a later
    // check finds it under another id. A repeated decision isn't stored twice.
    const fingerprint = buildIssueFingerprint(decision);
    const isKept = this.#ignoredIssueDecisions.some(
      (each) => buildIssueFingerprint(each) === fingerprint,
    );
    if (isKept) return;
    this.#ignoredIssueDecisions = [...this.#ignoredIssueDecisions, decision];
    this.republish();
  }

  setEnabledCheckers(checkerIds: readonly string[]): void {
    this.#checkEngine.setEnabledCheckers(checkerIds);
  }

  override deactivate(): void {
    if (this.#deactivated) return;
    // Set before the rest, as `applyTextIndex` returns at once from here on and a late snapshot
    // can't fill the cleared fields again.
    this.#deactivated = true;
    // Both subscriptions end before the engine is disposed of, so whatever it publishes then
    // doesn't reach `republish`.
    this.#stopReactive();
    this.#knownBlocks = new Map();
    this.#previousCaretWord = undefined;
    this.#previousCaretSentence = undefined;
    this.#previousCaretParagraph = undefined;
    this.#pendingParagraphReviewTarget = undefined;
    this.#ignoredIssueDecisions = [];
    this.#checkEngine.dispose();
    // Called directly, since the engine is no longer followed. Subscribers see the issues
    // disappear.
    this.replaceAll([]);
  }

  check({ trigger, captureParagraphReviewTarget }: EditorProofreadingSnapshotRequest): void {
    this.applyTextIndex(this.#options.editorContext.getTextIndex(), { trigger });
    if (captureParagraphReviewTarget) {
      // Read after `applyTextIndex`, so in spite of its name the field holds the caret's paragraph
      // in this very snapshot.
      this.#pendingParagraphReviewTarget = this.#previousCaretParagraph;
    }
  }

  /** Takes over what the editor's text is now. */
  applyTextIndex(
    { blocks, selection }: EditorProofreadingTextIndex,
    {
      trigger,
      patches,
    }: { trigger: EditorProofreadingTrigger; patches?: readonly EditorProofreadingTextPatch[] },
  ): void {
    if (this.#deactivated) return;
    const previousBlocks = this.#knownBlocks;
    const nextBlocks = new Map(blocks.map((block) => [block.blockId, block]));
    const dropBlockIds = [...previousBlocks.keys()].filter((id) => !nextBlocks.has(id));
    // Holds both new and edited blocks, as a new one has no earlier hash to match. If a and b were
    // known and now b has another hash and c has appeared, b and c differ. A block that has only
    // moved does not.
    const differing = blocks.filter(
      ({ blockId, hash }) => previousBlocks.get(blockId)?.hash !== hash,
    );
    const word = getCaretWord(selection, nextBlocks);
    const sentence = getCaretSentence(selection, nextBlocks);
    const paragraph = getCaretParagraph(selection, nextBlocks);

    // The engine may publish while it takes the changes, and by then these must fit the new text.
    this.rebaseIgnoredIssueDecisions(
      dropBlockIds,
      differing.filter(({ blockId }) => previousBlocks.has(blockId)),
      previousBlocks,
      differing.filter(({ blockId }) => !previousBlocks.has(blockId)),
      patches,
    );
    // Checks come from blocks that differ and from scopes that the caret has left. The latter need
    // the caret fields of the snapshot before, so this must run before they are overwritten below.
    const checks = [
      ...differing.flatMap((block) =>
        collectBlockChecks(block, previousBlocks, dropBlockIds, trigger),
      ),
      ...collectLeftScopeCheck(
        this.#previousCaretWord,
        word,
        'wordCompleted',
        previousBlocks,
        nextBlocks,
      ),
      ...collectLeftScopeCheck(
        this.#previousCaretSentence,
        sentence,
        SENTENCE_COMPLETED_CHECK_KIND,
        previousBlocks,
        nextBlocks,
      ),
      ...this.#reviewParagraphs(paragraph, previousBlocks, nextBlocks, trigger),
    ];
    // Must be set before the engine gets the changes: if it publishes at once, `republish` takes
    // the blocks and their order from here.
    this.#knownBlocks = nextBlocks;
    this.#previousCaretWord = word;
    this.#previousCaretSentence = sentence;
    this.#previousCaretParagraph = paragraph;
    const isPublished = this.#checkEngine.applyBlockChanges({ dropBlockIds, checks });
    // Moved paragraphs change the order of the issues, of which the engine knows nothing.
    if (
      !isPublished &&
      this.value.issues.length > 0 &&
      dropBlockIds.length + differing.length > 0
    ) {
      this.republish();
    }
  }

  republish(): void {
    const candidatesByBlock = this.#checkEngine.getCandidatesByBlock();
    // A map keeps its insertion order, so walking the known blocks sorts the candidates by the
    // text. It also leaves out those of blocks that are gone.
    const candidates = [...this.#knownBlocks.keys()].flatMap(
      (blockId) => candidatesByBlock.get(blockId) ?? [],
    );
    // Worked out over all candidates, ignored ones included, so ignoring an issue doesn't change
    // which others are suppressed.
    const suppressedIds = getSuppressedCandidateIds(candidates);
    const ignored = new Set(this.#ignoredIssueDecisions.map(buildIssueFingerprint));
    this.replaceAll(
      candidates.filter(
        (candidate) =>
          !suppressedIds.has(candidate.id) &&
          !ignored.has(buildIssueFingerprint(toDecision(candidate))),
      ),
    );
  }

  replaceAll(candidates: readonly EditorProofreadingIssueCandidate[]): void {
    // Going from no issues to no issues would only wake the subscribers without news.
    if (candidates.length === 0 && this.value.issues.length === 0) return;
    this.setValue({
      issues: candidates.map(({ id, type, anchor, correction }) => ({
        id,
        type,
        anchor,
        original: anchor.original,
        correction,
      })),
      issueCandidateById: new Map(candidates.map((candidate) => [candidate.id, candidate])),
    });
  }

  rebaseIgnoredIssueDecisions(
    removedBlockIds: readonly string[],
    changedBlocks: readonly EditorProofreadingBlockSnapshot[],
    previousBlocks: BlocksById,
    newBlocks: readonly EditorProofreadingBlockSnapshot[] = [],
    patches?: readonly EditorProofreadingTextPatch[],
  ): void {
    if (this.#ignoredIssueDecisions.length === 0) return;
    this.#ignoredIssueDecisions = rebaseDecisions(this.#ignoredIssueDecisions, {
      removedBlockIds,
      changedBlocks,
      newBlocks,
      previousBlocks,
      patches,
    });
  }

  /** The user may have typed a moment ago: the issues must be those of the present text. */
  #catchUp(): void {
    this.#options.editorContext.flushPendingSnapshotRequest();
  }

  /** Examines the paragraph that the caret has left, and after a pause the one being written. */
  #reviewParagraphs(
    paragraph: EditorProofreadingCaretScope | undefined,
    previousBlocks: BlocksById,
    nextBlocks: BlocksById,
    trigger: EditorProofreadingTrigger,
  ) {
    const left = this.#previousCaretParagraph;
    // A caret that is now in no paragraph has left the old one too, as `undefined` differs from
    // its id. Moving from block a to block b examines a, while moving within a examines nothing.
    const isLeft = left !== undefined && paragraph?.blockId !== left.blockId;
    const isSettled = trigger === 'paragraphSettled';
    const targets = [
      isLeft ? left : undefined,
      isSettled ? this.#pendingParagraphReviewTarget : undefined,
    ];
    // Cleared once it has been read into `targets`, so one request leads to one review.
    if (isSettled) this.#pendingParagraphReviewTarget = undefined;
    // `?? []` drops a target that no longer has a block, and the set takes a block once when both
    // targets resolve to the same object.
    const blocks = new Set(
      targets.flatMap(
        (target) => resolveLatestParagraphBlock(target, previousBlocks, nextBlocks, true) ?? [],
      ),
    );
    return [...blocks].flatMap((block) =>
      createParagraphSentenceChecks(block, { start: 0, end: block.text.length }),
    );
  }
}
