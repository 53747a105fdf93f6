/*
 * Turns the published issues into text patches that can be written together, in the order of the
 * issues, and records those that had to be left out.
 */
import { isEditorProofreadingRangeOverlapped } from '../engine/ranges.ts';
import type {
  EditorProofreadingDiagnosticState,
  EditorProofreadingTextPatch,
  EditorProofreadingTextPatchRecord,
} from './types.ts';

/** Of two overlapping corrections the first one is written; the other issue stays. */
export function buildAcceptAllTextPatches({
  issues,
  issueCandidateById,
}: EditorProofreadingDiagnosticState): {
  patches: EditorProofreadingTextPatch[];
  records: EditorProofreadingTextPatchRecord[];
} {
  const patches: EditorProofreadingTextPatch[] = [];
  const records: EditorProofreadingTextPatchRecord[] = [];
  for (const issue of issues) {
    const candidate = issueCandidateById.get(issue.id);
    if (!candidate) continue;
    const { id: candidateId, type, anchor, correction } = candidate;
    const patch = { candidateId, type, anchor, correction };
    // Compares with the chosen patches only. With ranges 0–5, 3–8 and 7–10 in one block, the
    // second is skipped and the third still written, as it overlaps nothing but the skipped one.
    const isOverlapped = patches.some(
      (other) =>
        other.anchor.blockId === anchor.blockId &&
        isEditorProofreadingRangeOverlapped(other.anchor, anchor),
    );
    if (isOverlapped) records.push({ patch, status: 'skipped', reason: 'overlappedRange' });
    else patches.push(patch);
  }
  return { patches, records };
}
