/*
 * Maps what the user did to a kind of check, and a kind to the extent of text it concerns. For
 * example, the trigger sentenceBoundary gives sentenceCompleted, whose scope is a sentence. It
 * also decides which blocks are checked at all.
 */
import type {
  EditorProofreadingBlockSnapshot,
  EditorProofreadingCheckKind,
  EditorProofreadingCheckScope,
  EditorProofreadingIssueCategory,
  EditorProofreadingIssueType,
  EditorProofreadingTrigger,
} from './types.ts';

export const FULL_BLOCK_CHECK_KIND = 'fullBlock' satisfies EditorProofreadingCheckKind;
export const SENTENCE_COMPLETED_CHECK_KIND =
  'sentenceCompleted' satisfies EditorProofreadingCheckKind;

/**
 * Two kinds share the scope "block" but stay distinct, since checkers list the kinds they take.
 */
export const EDITOR_PROOFREADING_CHECK_KIND_SCOPE: Readonly<
  Record<EditorProofreadingCheckKind, EditorProofreadingCheckScope>
> = {
  changedRange: 'changedRange',
  wordCompleted: 'word',
  sentenceCompleted: 'sentence',
  paragraphCompleted: 'block',
  fullBlock: 'block',
};

/**
 * The Record type demands an entry for every trigger, so a new trigger without a kind doesn't
 * compile.
 */
const checkKindByTrigger: Readonly<Record<EditorProofreadingTrigger, EditorProofreadingCheckKind>> =
  {
    initial: FULL_BLOCK_CHECK_KIND,
    contentChanged: FULL_BLOCK_CHECK_KIND,
    paragraphBoundary: 'paragraphCompleted',
    sentenceBoundary: SENTENCE_COMPLETED_CHECK_KIND,
    wordBoundary: 'wordCompleted',
    paragraphSettled: 'changedRange',
    idle: 'changedRange',
  };

export function pickCheckKind(trigger: EditorProofreadingTrigger): EditorProofreadingCheckKind {
  return checkKindByTrigger[trigger];
}

export function getEditorProofreadingIssueCategory(
  type: EditorProofreadingIssueType,
): EditorProofreadingIssueCategory {
  // Every type other than CLARITY counts as grammar, including types added later.
  return type === 'CLARITY' ? 'clarity' : 'grammar';
}

/** Quoted mail and signatures are never checked. */
export function isRealtimeCheckableBlock({ kind }: EditorProofreadingBlockSnapshot): boolean {
  return kind === 'paragraph';
}
