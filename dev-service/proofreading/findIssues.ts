/*
 * Runs the list of known mistakes over a block of text and reports matches with their position,
 * type and correction. Protected ranges are masked before the patterns run, and matches outside
 * the checked range are dropped.
 */
import type { ProofreadingBlock, ProofreadingIssue } from 'corvane-request-routes';
import { detectLanguage } from '../translation/translate.ts';
import { mistakes } from './mistakes.ts';

/**
 * Ends are exclusive, so issues at 3 to 5 and 5 to 8 do not overlap.
 */
const isOverlapping = (a: ProofreadingIssue, b: ProofreadingIssue) =>
  a.start < b.end && b.start < a.end;

/** Finds the known mistakes of English text. Of two that overlap, the first in the list counts. */
export function findIssues({
  text,
  range,
  protectedRanges = [],
}: ProofreadingBlock): ProofreadingIssue[] {
  // Text whose language cannot be detected is treated as English.
  if ((detectLanguage(text) ?? 'en') !== 'en') return [];
  const visible = protectedRanges.reduce(hideRange, text);
  const issues: ProofreadingIssue[] = [];
  for (const { type, pattern, correction } of mistakes) {
    for (const match of visible.matchAll(pattern)) {
      const [original] = match;
      // Fills in the groups: for "has went", the correction "$1 gone" becomes "has gone". A group
      // that took no part in the match becomes empty.
      const replaced = correction.replace(/\$(\d)/g, (_, group) => match[Number(group)] ?? '');
      const issue = {
        type,
        start: match.index,
        end: match.index + original.length,
        correction: matchCase(original, replaced),
      };
      const isInRange = issue.start >= range.start && issue.end <= range.end;
      if (isInRange && !issues.some((other) => isOverlapping(issue, other))) issues.push(issue);
    }
  }
  return issues.sort((a, b) => a.start - b.start);
}

function hideRange(text: string, { start, end }: { start: number; end: number }): string {
  // The filler is as long as the range it hides, so positions in the masked text also hold in the
  // original.
  return text.slice(0, start) + '\uFFFC'.repeat(end - start) + text.slice(end);
}

/** A phrase at the start of a sentence keeps its capital. */
function matchCase(original: string, correction: string): string {
  const isCapitalized = /^\p{Lu}/u.test(original);
  return isCapitalized ? correction.charAt(0).toUpperCase() + correction.slice(1) : correction;
}
