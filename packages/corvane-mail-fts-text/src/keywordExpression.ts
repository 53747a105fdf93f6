import { segmentText } from './segmenter.ts';

/**
 * Builds an FTS5 query that finds the keyword's words in sequence, the last one as a prefix.
 * The keyword stays inside one quoted phrase, so it can never act as query syntax.
 */
export function buildFtsKeywordExpression(keyword: string, columns: readonly string[]) {
  const words = segmentText(keyword);
  return {
    expression: `{${columns.join(' ')}} : "${words.replaceAll('"', '""')}"*`,
    hasWords: words !== '',
  };
}
