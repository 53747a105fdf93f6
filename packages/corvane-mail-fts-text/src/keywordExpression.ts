import { foldLetters } from 'corvane-spec';
import { segmentText } from './segmenter.ts';

/**
 * Builds an FTS5 query that finds the keyword's words in sequence, the last one as a prefix.
 * The keyword stays inside one quoted phrase, so it can never act as query syntax.
 */
export function buildFtsKeywordExpression(keyword: string, columns: readonly string[]) {
  // Indexes of earlier versions hold the text as it was written.
  const phrases = [...new Set([foldLetters(keyword), keyword].map(segmentText))].map(
    (words) => `"${words.replaceAll('"', '""')}"*`,
  );
  const [phrase = '', ...others] = phrases;
  return {
    expression: `{${columns.join(' ')}} : ${others.length > 0 ? `(${phrases.join(' OR ')})` : phrase}`,
    hasWords: phrase !== '""*',
  };
}
