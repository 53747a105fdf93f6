import {
  getDefaultMarkdown,
  renderMarkdownToSanitizedHtml,
} from './renderMarkdownToSanitizedHtml.ts';

export interface AnswerBlock {
  key: number;
  /** Sanitised. Undefined if the text can't be rendered. */
  html: string | undefined;
  text: string;
}

function toBlock(text: string, key: number): AnswerBlock {
  const result = renderMarkdownToSanitizedHtml(text);
  return { key, text, html: result.isOk() ? result.value : undefined };
}

/** Where the last top-level block starts, and with it what can still change. */
function findOpenBlock(text: string): number {
  const line = getDefaultMarkdown()
    .parse(text, {})
    .findLast(({ level, nesting, map }) => level === 0 && nesting >= 0 && map)?.map?.[0];
  let start = 0;
  for (let count = line ?? 0; count > 0; count -= 1) start = text.indexOf('\n', start) + 1;
  return start;
}

const linkDefinition = /^ {0,3}\[[^\]\n]+\]:/m;

/**
 * Renders a growing answer. Only the block that is still being written is rendered again for each
 * new piece, so a long answer costs no more than a short one.
 */
export function createAnswerBlocks() {
  let finished: readonly AnswerBlock[] = [];
  let finishedText = '';
  let last: { text: string; isComplete: boolean; blocks: readonly AnswerBlock[] } | undefined;

  return function update(text: string, isComplete: boolean): readonly AnswerBlock[] {
    if (last?.text === text && last.isComplete === isComplete) return last.blocks;
    // Links can be defined anywhere below the place that uses them.
    const startsAfresh =
      !text.startsWith(finishedText) || (isComplete && linkDefinition.test(text));
    if (startsAfresh) [finished, finishedText] = [[], ''];

    let blocks: readonly AnswerBlock[];
    if (startsAfresh && isComplete) {
      blocks = [toBlock(text, -1)];
    } else {
      const open = text.slice(finishedText.length);
      const start = findOpenBlock(open);
      if (start > 0) {
        const written = open.slice(0, start);
        finished = [...finished, toBlock(written, finished.length)];
        finishedText += written;
      }
      blocks = [...finished, toBlock(open.slice(start), finished.length)];
    }
    last = { text, isComplete, blocks };
    return blocks;
  };
}
