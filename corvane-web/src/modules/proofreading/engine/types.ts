import type { EitherResult } from 'corvane-err-utils';
import type { ReadonlyObservable } from 'corvane-utils';

/**
 * A half-open range of a block's canonical text, in UTF-16 code units: `start` belongs to it, `end`
 * does not.
 */
export interface EditorProofreadingRange {
  readonly start: number;
  readonly end: number;
}

/**
 * "text" is a token such as a link or a template variable: never checked or changed, but read as
 * part of its sentence. "nonText" is an object such as a picture, and nothing looks across it.
 */
export type EditorProofreadingProtectedRangeKind = 'text' | 'nonText';

/** Text that is never checked, underlined or changed. */
export interface EditorProofreadingProtectedRange extends EditorProofreadingRange {
  readonly kind: EditorProofreadingProtectedRangeKind;
}

export type EditorProofreadingBlockKind = 'paragraph' | 'quote' | 'signature';

/** One paragraph of the editor's content at one moment. */
export interface EditorProofreadingBlockSnapshot {
  /** Stays the same while the paragraph is edited. */
  readonly blockId: string;
  readonly kind: EditorProofreadingBlockKind;
  readonly text: string;
  /** The paragraph above ends with a comma, as after "Hallo Anna,". */
  readonly continuesSentence?: boolean;
  /** Equal hashes mean equal kind, text and protected ranges. */
  readonly hash: string;
  /** Merged and sorted. */
  readonly protectedRanges?: readonly EditorProofreadingProtectedRange[];
}

/** How far the range of a request is widened. It doesn't decide which checkers run. */
export type EditorProofreadingCheckScope = 'changedRange' | 'word' | 'sentence' | 'block';

/** Decides which checkers run: each one names the kinds it serves. */
export type EditorProofreadingCheckKind =
  'changedRange' | 'wordCompleted' | 'sentenceCompleted' | 'paragraphCompleted' | 'fullBlock';

/** Why the text is read again. */
export type EditorProofreadingTrigger =
  /** The first reading, when proofreading starts. */
  | 'initial'
  /** Undo, redo, paste, drop or an accepted correction. */
  | 'contentChanged'
  /** A paragraph break or line break was typed. */
  | 'paragraphBoundary'
  /** The typed text ends a sentence. */
  | 'sentenceBoundary'
  /** The typed text ends a word. */
  | 'wordBoundary'
  /** The user has paused in the paragraph. */
  | 'paragraphSettled'
  /** Any other input. */
  | 'idle';

export interface EditorProofreadingCheckRequest {
  readonly snapshot: EditorProofreadingBlockSnapshot;
  readonly range: EditorProofreadingRange;
  readonly scope: EditorProofreadingCheckScope;
  /** Also examines the unfinished last sentence of the range. */
  readonly includeTrailingSentenceFragment?: true;
}

/** "GRAMMAR" and "CLARITY" come from the service, the others from checkers in the page. */
export type EditorProofreadingIssueType =
  'GRAMMAR' | 'CLARITY' | 'sentenceInitialCapitalization' | 'englishPronounCapitalization';

/** What users see of an issue type. */
export type EditorProofreadingIssueCategory = 'grammar' | 'clarity';

/** An issue as a checker reports it. */
export interface EditorProofreadingIssueMatch extends EditorProofreadingRange {
  readonly type: EditorProofreadingIssueType;
  /** The text from `start` to `end`. */
  readonly original: string;
  /** What replaces `original`. */
  readonly correction: string;
  /** The text on which the verdict depends; the issue's own range if absent. */
  readonly dependencyRange?: EditorProofreadingRange;
  /** An edit that touches this range voids the issue. */
  readonly invalidationRange?: EditorProofreadingRange;
  /** The text that the service examined. */
  readonly checkText?: string;
}

/** A range that was examined completely, whether or not issues were found. */
export interface EditorProofreadingCoverage {
  readonly checkedRange: EditorProofreadingRange;
  /** Holds `checkedRange`. An edit that touches it voids the entry. */
  readonly invalidationRange: EditorProofreadingRange;
}

export interface EditorProofreadingCheckerResult {
  readonly coverage: readonly EditorProofreadingCoverage[];
  readonly matches: readonly EditorProofreadingIssueMatch[];
}

/** The place of an issue. It holds only while the block's text there equals `original`. */
export interface EditorProofreadingTextAnchor extends EditorProofreadingRange {
  readonly blockId: string;
  readonly blockHash: string;
  readonly original: string;
}

/** An issue that moves along while its block is edited. */
export interface EditorProofreadingIssueCandidate {
  /** Unique within a check engine, and kept while the issue moves. */
  readonly id: string;
  readonly type: EditorProofreadingIssueType;
  readonly anchor: EditorProofreadingTextAnchor;
  readonly correction: string;
  readonly dependencyRange?: EditorProofreadingRange;
  readonly invalidationRange?: EditorProofreadingRange;
}

export interface EditorProofreadingChecker {
  readonly id: string;
  readonly checkKinds: readonly EditorProofreadingCheckKind[];
  /**
   * For checkers that depend on a service. When it becomes true again, the engine sends what was not
   * examined in the meantime.
   */
  readonly isAvailable?: ReadonlyObservable<boolean>;
  /** Never rejects. */
  check(
    request: EditorProofreadingCheckRequest,
  ): Promise<EitherResult<EditorProofreadingCheckerResult>>;
}

export interface EditorProofreadingBlockCheck {
  readonly request: EditorProofreadingCheckRequest;
  readonly kind: EditorProofreadingCheckKind;
}

/** What a new reading of the editor means for the check engine. */
export interface EditorProofreadingBlockChanges {
  /** Blocks that are gone. */
  readonly dropBlockIds: readonly string[];
  readonly checks: readonly EditorProofreadingBlockCheck[];
}

/** The paragraph, sentence or word in which the caret stood. */
export interface EditorProofreadingCaretScope {
  readonly blockId: string;
  readonly blockHash: string;
  readonly range: EditorProofreadingRange;
}
