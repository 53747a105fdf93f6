import { findOriginal } from '../sample/translateTexts.ts';
import type { Mail } from './Mail.ts';

const fillerWords = new Set(['about', 'and', 'for', 'from', 'mail', 'that', 'the', 'with']);

/** A real service asks a language model. Here a mail matches when it contains a word of the rule. */
export function matchesSmartTagRule(rule: string): (mail: Mail) => boolean {
  // The sample's mail is English, whatever its rules are in.
  const stems = (
    findOriginal(rule)
      .toLowerCase()
      .match(/[\p{L}\d]{3,}/gu) ?? []
  )
    .filter((word) => !fillerWords.has(word))
    .map((word) => word.replace(/s$/, ''));
  return ({ subject, summary }) => {
    const text = `${subject} ${summary}`.toLowerCase();
    return stems.some((stem) => text.includes(stem));
  };
}
