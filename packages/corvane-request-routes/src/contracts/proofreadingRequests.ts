/** Text that the service reads as part of its sentence ("TEXT") or not at all, and never corrects. */
export interface ProofreadingProtectedRange {
  start: number;
  end: number;
  kind: 'TEXT' | 'OBJECT';
}

/** A line or a sentence. All offsets count the UTF-16 code units of `text`. */
export interface ProofreadingBlock {
  /** Unique within a request. */
  blockId: string;
  blockHash: string;
  text: string;
  /** What is to be checked. */
  range: { start: number; end: number };
  protectedRanges?: readonly ProofreadingProtectedRange[];
}

/** `correction` replaces the text from `start` to `end`, which is empty for an insertion. */
export interface ProofreadingIssue {
  type: 'GRAMMAR' | 'CLARITY';
  start: number;
  end: number;
  correction: string;
}

export interface ProofreadingBlockResult {
  blockId: string;
  blockHash: string;
  issues: ProofreadingIssue[];
  /** What was examined completely. */
  checkedRanges: { start: number; end: number }[];
}

export interface ProofreadingRequests {
  /** At most 50 blocks of 5,000 characters each, and 20,000 in all. */
  ProofreadingCheck(parameters: { blocks: readonly ProofreadingBlock[] }): {
    results: ProofreadingBlockResult[];
  };
}
