import { toSpellingsPattern } from 'corvane-spec';
import { textNodesBelow } from './textNodes.ts';

/** Where a keyword stands: from `start` to `end` of one text node. */
export interface KeywordOccurrence {
  text: Text;
  start: number;
  end: number;
}

export interface KeywordQuery {
  /** Matched in all their spellings; an empty one is passed over. */
  keywords: readonly string[];
  htmlElement: Element;
  caseSensitive?: boolean;
}

/** Finds all occurrences of the keywords: those of the first keyword first, each in text order. */
export function findKeywords(query: KeywordQuery): KeywordOccurrence[] {
  const texts = textNodesBelow(query.htmlElement);
  // Without the "u" flag, half an emoji would be found in every emoji that shares that half.
  const toPattern = (keyword: string) =>
    query.caseSensitive
      ? new RegExp(RegExp.escape(keyword), 'gu')
      : new RegExp(toSpellingsPattern(keyword), 'giu');
  return query.keywords
    .filter((keyword) => keyword !== '')
    .map(toPattern)
    .flatMap((pattern) =>
      texts.flatMap((text) =>
        Array.from(text.data.matchAll(pattern), ({ 0: found, index }) => ({
          text,
          start: index,
          end: index + found.length,
        })),
      ),
    );
}

/** Finds all occurrences of the keywords as ranges, each within one text node. */
export function queryRangeByKeywords(query: KeywordQuery): Range[] {
  return findKeywords(query).map(({ text, start, end }) => {
    const range = text.ownerDocument.createRange();
    range.setStart(text, start);
    range.setEnd(text, end);
    return range;
  });
}
