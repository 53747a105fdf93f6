import { foldLetters } from 'corvane-spec';

let segmenter: Intl.Segmenter | undefined;

/** Iterating over the segments of one string takes quadratic time, so long text is cut first. */
const pieces = /[\s\S]{1,1000}(?:[\s，。；！？]|$)|[\s\S]{1,1000}/gu;

/** Returns the words of a text, separated by single spaces. */
export function segmentText(text: string): string {
  // Created on first use: loading the dictionary would otherwise delay every start.
  segmenter ??= new Intl.Segmenter('zh-CN', { granularity: 'word' });
  const words: string[] = [];
  for (const [piece] of text.matchAll(pieces)) {
    for (const { segment, isWordLike } of segmenter.segment(piece)) {
      if (isWordLike) words.push(segment);
    }
  }
  return words.join(' ');
}

/** Leaves Latin script as it is: the index's tokenizer splits it at the same places, far faster. */
export function segmentForIndex(text: string): string {
  const folded = foldLetters(text);
  const isLatin = !/[^\p{ASCII}\p{Script=Latin}\p{P}\p{Z}\p{S}]/u.test(folded);
  return isLatin ? folded : segmentText(folded);
}
