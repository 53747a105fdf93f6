import type { EditorProofreadingBlockChanges, EditorProofreadingIssueCandidate } from './types.ts';

/** Runs the checkers over changed blocks and keeps what they found while the text is edited. */
export interface EditorProofreadingCheckEngine {
  /** Calls the listener once after each batch of changes. Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void;
  /** Returns whether the candidates changed, in which case the listeners were called. */
  applyBlockChanges(changes: EditorProofreadingBlockChanges): boolean;
  /** Removes a candidate and its equals of other checkers. Returns whether it was there. */
  dropEquivalentCandidates(candidateId: string): boolean;
  /** The order of the blocks has no meaning. */
  getCandidatesByBlock(): ReadonlyMap<string, readonly EditorProofreadingIssueCandidate[]>;
  /** Switches these checkers on and all others off. */
  setEnabledCheckers(checkerIds: readonly string[]): void;
  dispose(): void;
}
