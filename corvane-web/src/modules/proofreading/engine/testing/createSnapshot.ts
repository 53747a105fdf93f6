import {
  detectEditorProofreadingTextProtectedRanges,
  mergeEditorProofreadingProtectedRanges,
} from '../protectedRanges.ts';
import type { EditorProofreadingBlockSnapshot, EditorProofreadingRange } from '../types.ts';

/** A paragraph as the editor would report it; "\uFFFC" stands for a picture. */
export function createSnapshot(text: string, blockId = 'block'): EditorProofreadingBlockSnapshot {
  const protectedRanges = mergeEditorProofreadingProtectedRanges([
    ...detectEditorProofreadingTextProtectedRanges(text),
    ...Array.from(text.matchAll(/\uFFFC/g), ({ index }) => ({
      start: index,
      end: index + 1,
      kind: 'nonText' as const,
    })),
  ]);
  const hash = JSON.stringify([text, protectedRanges]);
  return { blockId, kind: 'paragraph', text, hash, protectedRanges };
}

/** The range of a part of a text, which must occur in it. */
export function rangeOf(text: string, part: string): EditorProofreadingRange {
  const start = text.indexOf(part);
  if (start < 0) throw new Error(`"${part}" is not in "${text}".`);
  return { start, end: start + part.length };
}
