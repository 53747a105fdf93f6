import { SpellCache } from './SpellCache.ts';

export interface WordToken {
  text: string;
  start: number;
}

/** Email addresses, URLs, file names and paths. */
const technical = /@|:\/\/|[\w:][.\\]\w|^\W*[\\/]\w/;
const outerQuotes = /^['’‘]+|['’‘]+$/g;
/** Numbers and names of things, and scripts that put no blanks between words. */
const unchecked = /[\p{N}_\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Khmer}\p{sc=Lao}]/u;

/** Finds the words of a text one by one, with the quotes around them. */
export function* wordTokenizer(text: string): Generator<WordToken, undefined> {
  for (const { 0: chunk, index } of text.matchAll(/[^\s\u200b]+/g)) {
    if (technical.test(chunk)) continue;
    for (const word of chunk.matchAll(/[\p{L}\p{M}\p{N}_'’‘]+/gu)) {
      yield { text: word[0], start: index + word.index };
    }
  }
}

export const cleanQuotes = (token: string) => token.replace(outerQuotes, '');

/** Whether a token is a word that a dictionary could know, and that the user doesn't ignore. */
export function validWordToken(token: string): boolean {
  const word = cleanQuotes(token);
  return word.length > 1 && !unchecked.test(word) && !SpellCache.isIgnored(word);
}
