import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingIssueCandidate,
  EditorProofreadingIssueType,
  EditorProofreadingTextAnchor,
  EditorProofreadingTrigger,
} from '../engine/types.ts';

/** An issue as users see it. */
export interface EditorProofreadingIssue {
  readonly id: string;
  readonly type: EditorProofreadingIssueType;
  readonly anchor: EditorProofreadingTextAnchor;
  readonly original: string;
  readonly correction: string;
}

/** What the runtime publishes. Every issue has its candidate. */
export interface EditorProofreadingDiagnosticState {
  /** Paragraph by paragraph. */
  readonly issues: readonly EditorProofreadingIssue[];
  readonly issueCandidateById: ReadonlyMap<string, EditorProofreadingIssueCandidate>;
}

export interface EditorProofreadingSnapshotRequest {
  readonly trigger: EditorProofreadingTrigger;
  /** Remembers the caret's paragraph, which is reviewed once the user pauses. */
  readonly captureParagraphReviewTarget?: true;
}

/** The editor's whole text at one moment. */
export interface EditorProofreadingTextIndex {
  readonly blocks: readonly EditorProofreadingBlockSnapshot[];
  /** The caret; absent while a range is selected. */
  readonly selection?: EditorProofreadingTextPosition;
}

export interface EditorProofreadingTextPosition {
  readonly blockId: string;
  readonly offset: number;
}

/** A correction to be written into the editor. */
export interface EditorProofreadingTextPatch {
  readonly candidateId: string;
  readonly type: EditorProofreadingIssueType;
  readonly anchor: EditorProofreadingTextAnchor;
  readonly correction: string;
}

export type EditorProofreadingPatchSkipReason =
  'overlappedRange' | 'staleBlock' | 'protectedRange' | 'originalMismatch' | 'nonTextRange';

/** A correction that wasn't written, and why. */
export interface EditorProofreadingTextPatchRecord {
  readonly patch: EditorProofreadingTextPatch;
  readonly status: 'skipped';
  readonly reason: EditorProofreadingPatchSkipReason;
}

export interface EditorProofreadingReplaceResult {
  readonly applied: boolean;
  /** The text after the change; present if it was applied. */
  readonly textIndex?: EditorProofreadingTextIndex;
}

export interface EditorProofreadingReplacePatchesResult extends EditorProofreadingReplaceResult {
  readonly records: readonly EditorProofreadingTextPatchRecord[];
}

export interface EditorProofreadingEditorContext {
  subscribe(listener: (request: EditorProofreadingSnapshotRequest) => void): () => void;
  getTextIndex(): EditorProofreadingTextIndex;
  /** Sends the request that is due, if any, at once. */
  flushPendingSnapshotRequest(): void;
}

export interface EditorProofreadingApplyAdapter {
  replaceText(candidate: EditorProofreadingIssueCandidate): EditorProofreadingReplaceResult;
  replaceTextPatches(
    patches: readonly EditorProofreadingTextPatch[],
  ): EditorProofreadingReplacePatchesResult;
}
