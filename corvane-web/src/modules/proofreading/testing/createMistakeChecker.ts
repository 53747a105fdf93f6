/*
 * Provides a test checker that finds fixed misspellings by pattern. A check answers at once, or
 * waits in `held` until the test resolves it.
 */
import { ok } from 'corvane-err-utils';
import type {
  EditorProofreadingChecker,
  EditorProofreadingCheckerResult,
  EditorProofreadingCheckRequest,
} from '../engine/types.ts';

const corrections: Readonly<Record<string, string>> = { teh: 'the', recieve: 'receive' };

/**
 * The pattern is shared and global: `replace` and `matchAll` leave its `lastIndex` alone at 0, but
 * `test` or `exec` could move it.
 */
export const mistakePattern = /\b(?:teh|recieve)\b/g;

export const correctMistakes = (text: string) =>
  text.replace(mistakePattern, (mistake) => corrections[mistake] ?? mistake);

/**
 * The whole text is searched, so offsets fit the block. In "teh cat recieve" with range 4 to 15,
 * the match at 0 is dropped and 8 to 15 is kept.
 */
function findMistakes({ snapshot, range }: EditorProofreadingCheckRequest) {
  return ok<EditorProofreadingCheckerResult>({
    coverage: [{ checkedRange: range, invalidationRange: range }],
    matches: Array.from(snapshot.text.matchAll(mistakePattern), ({ index, 0: original }) => ({
      type: 'GRAMMAR' as const,
      start: index,
      end: index + original.length,
      original,
      correction: corrections[original] ?? original,
    })).filter(({ start, end }) => start >= range.start && end <= range.end),
  });
}

/** Knows two mistakes. While it is held, the test decides when and in which order it reports them. */
export function createMistakeChecker() {
  const held: (() => void)[] = [];
  let isHeld = false;
  const checker: EditorProofreadingChecker = {
    id: 'mistakes',
    checkKinds: ['sentenceCompleted', 'paragraphCompleted', 'fullBlock'],
    async check(request) {
      if (isHeld) await new Promise<void>((resolve) => held.push(resolve));
      return findMistakes(request);
    },
  };
  return {
    checker,
    held,
    hold() {
      isHeld = true;
    },
    release() {
      isHeld = false;
      // `splice` empties the list, so a later release can't resolve these again.
      for (const resolve of held.splice(0)) resolve();
    },
  };
}
