/*
 * Rewrites a text by fixed rules, without a language model. rewriteText() picks the steps for a
 * writing function: word replacements from the tables, corrections from findIssues(), or changes
 * to whole paragraphs. The tables run through replaceAll(), which spares links and code and
 * repairs capitals. The variant lets the same request give another result.
 */
import type { WritingFunction } from 'corvane-interface';
import { findIssues } from '../proofreading/findIssues.ts';
import { type Say, sayIn } from '../texts/say.ts';
import { detectLanguage } from '../translation/translate.ts';
import { splitSentences } from './readMail.ts';

/**
 * Applied from top to bottom, each pattern to the result of the one before, so the order matters.
 */
type Replacements = readonly (readonly [pattern: RegExp, replacement: string])[];

/**
 * “won't” first becomes “wonnot” and then “will not”. Both rules must stay ahead of the general
 * one for “n't”, which would turn “can't” into “ca not”.
 */
const formal: Replacements = [
  [/^(?:Hi|Hello|Hey)\b(?: there)?/gm, 'Dear'],
  [/\bThanks a lot\b|\bThanks\b/g, 'Thank you'],
  [/\b(can|won)['’]t\b/gi, '$1not'],
  [/\bwonnot\b/gi, 'will not'],
  [/\b(\w+)n['’]t\b/g, '$1 not'],
  [/\b(I|we|you|they)['’]ll\b/gi, '$1 will'],
  [/\b(we|you|they)['’]re\b/gi, '$1 are'],
  [/\bI['’]m\b/g, 'I am'],
  [/\b(I|we|you|they)['’]ve\b/gi, '$1 have'],
  [/\b(I|we|you|they)['’]d like\b/gi, '$1 would like'],
  [/\b[Cc]an you\b/g, 'Could you please'],
  [/\bget back to\b/gi, 'reply to'],
  [/\basap\b/gi, 'at your earliest convenience'],
  [/^(?:Best|Cheers|All the best),?$/gm, 'Kind regards,'],
  [/!/g, '.'],
];
const friendly: Replacements = [
  [/^Dear\b/gm, 'Hi'],
  [/\bThank you\b/g, 'Thanks a lot'],
  [/\bI would be grateful if you could\b/g, 'It would be great if you could'],
  [/\bI am\b/g, 'I’m'],
  [/\b(I|we|you) will\b/gi, '$1’ll'],
  [/\b(do|does|did|is|are|was|were) not\b/g, '$1n’t'],
  [/^(?:Kind|Best) regards,?$/gm, 'All the best,'],
];
const confident: Replacements = [
  [/\b(?:I think|I believe|I guess|It seems) (?:that )?(\w)/g, '$1'],
  [/\b(?:maybe|perhaps|possibly|just|sort of|a bit) /gi, ''],
  [/\bmight\b|\bshould be able to\b/g, 'will'],
  [/\bI(?: was|’m| am) wondering if you could\b/gi, 'Please'],
  [/\bsorry to bother you,? but /gi, ''],
];
const concise: Replacements = [
  [/\bin order to\b/gi, 'to'],
  [/\bat this point in time\b/gi, 'now'],
  [/\bdue to the fact that\b/gi, 'because'],
  [/\b(?:really|very|quite|actually|basically|just) /gi, ''],
  [/\bI would like to\b/g, 'I want to'],
  [/ {2,}/g, ' '],
];

/** What the writer's links and pictures point to, and code, stays as it is. */
const untouched = /(\]\([^)\n]*\)|`[^`\n]*`|<[^>\n]+>)/;

/**
 * The capturing group in the pattern makes split() keep the matches, which land at odd indexes and
 * pass through unchanged. The last step restores capitals that a replacement took away: “Maybe we
 * start” becomes “we start”, then “We start”.
 */
function replaceAll(text: string, replacements: Replacements): string {
  return text
    .split(untouched)
    .map((piece, index) =>
      index % 2 === 1
        ? piece
        : replacements.reduce((result, [pattern, value]) => result.replace(pattern, value), piece),
    )
    .join('')
    .replace(/(^|[.!?] |\n)([a-z])/g, (_, before, letter) => before + letter.toUpperCase());
}

/**
 * Works from the last issue to the first, because a correction of another length would shift the
 * offsets of everything behind it.
 */
function correct(text: string): string {
  return findIssues({ blockId: '', blockHash: '', text, range: { start: 0, end: text.length } })
    .toSorted((a, b) => b.start - a.start)
    .reduce(
      (result, { start, end, correction }) =>
        result.slice(0, start) + correction + result.slice(end),
      text,
    );
}

/** Applies a function to each paragraph that is neither a greeting nor a closing. */
function mapParagraphs(text: string, change: (paragraph: string, index: number) => string) {
  // Counts only the paragraphs that are changed, so skipped ones leave no gap in the numbering.
  let index = 0;
  return text
    .split(/\n{2,}/)
    .map((part) => (part.length < 40 || /^[-*#|>\d`]/.test(part) ? part : change(part, index++)))
    .join('\n\n');
}

const additions = [
  'If anything is unclear, I am happy to explain it in more detail.',
  'This should leave enough time for everyone to prepare.',
  'I will keep you posted as soon as there is news.',
];

export function rewriteText(fn: WritingFunction, text: string, variant: number, say: Say): string {
  switch (fn) {
    case 'correct':
      return correct(text);
    case 'shorten':
      return mapParagraphs(replaceAll(text, concise), (paragraph) => {
        const sentences = splitSentences(paragraph);
        // Rounded up, so three sentences leave two and a single one survives.
        return sentences.slice(0, Math.ceil(sentences.length / 2)).join(' ');
      });
    case 'expand': {
      // An English text gets English additions, whatever language say() speaks.
      const sayMore = detectLanguage(text) === 'en' ? sayIn('en') : say;
      return mapParagraphs(text, (paragraph, index) =>
        [paragraph, sayMore(additions[(index + variant) % additions.length] ?? '')].join(' '),
      );
    }
    case 'makeFormal':
      return replaceAll(text, formal);
    case 'makeFriendly':
      return replaceAll(text, friendly);
    case 'makeConfident':
      return replaceAll(text, confident);
    default:
      // Odd variants add the formal rules after the concise ones, so the next variant can read
      // differently.
      return replaceAll(correct(text), variant % 2 === 0 ? concise : [...concise, ...formal]);
  }
}
