import type { Deferred } from '../../deferred/Deferred.ts';

// Offsets are decimal strings, as the correction service sends them.

/** A mistake in a text, with its correction. */
export interface CorrectionEdit {
  /** Where the mistake starts, in UTF-16 code units. */
  pos: string;
  src: string;
  tgt: string;
  type?: string;
  /** From 0 to 1. */
  confidence?: string;
  /** Where it is marked. */
  correctNodes?: CorrectionMark[];
  /** The user has accepted or ignored it. */
  hasCorrected?: boolean;
}

/** One line of a marked mistake, in pixels of the editor's scrolled document. */
export interface CorrectionMark {
  correctNode: HTMLElement;
  left: number;
  top: number;
  width: number;
  height: number;
}

export interface CorrectionResult {
  edits?: CorrectionEdit[];
  /** The position of the text in the request. */
  extend?: { index?: string };
}

/** A text of the editor, and what is known of it. */
export interface CorrectionItem {
  node: Text;
  /** What was checked, or is to be. */
  sourceText: string;
  /** The text in which the edits have their positions. */
  markedText: string;
  /** Absent until the text has been checked. */
  target?: CorrectionResult;
}

export interface CorrectionRequest {
  content: string[];
}

export interface CorrectionAnswer {
  correctResult: CorrectionResult[];
}

export interface CorrectionFeedback {
  type: 'accept' | 'ignore';
  /** The whole text around the mistake. */
  src: string;
  edit: Pick<CorrectionEdit, 'confidence' | 'pos' | 'src' | 'tgt'>;
}

declare module '../types.ts' {
  interface EditorConfig {
    /** Finds the mistakes in texts. Without it, the editor corrects nothing. */
    cfg_smartcorrect_request_func?: (request: CorrectionRequest) => Deferred<CorrectionAnswer>;
    /** Whether to mark a mistake that the service is this sure of. */
    cfg_smartcorrect_accept_func?: (confidence?: string) => boolean;
    /** Hears what the user decides. */
    cfg_smartcorrect_feedback?: (feedback: CorrectionFeedback) => void;
  }
}

/** The state of an editor's corrections. */
export interface CorrectionState {
  /** The source text of each ignored edit, with the correction that was shown. */
  __oCorrectIgnoreWords: Map<string, string>;
  /** The texts of the last run. */
  __oCorrectCache: CorrectionItem[];
  __oCorrectContainer: HTMLElement | null;
  /** The marks that are about to be replaced. */
  __oTempCorrectNodes: Element[];
  /** So that an outage is reported once, not after every pause. */
  hasFailed: boolean;
}
