import { isWhiteSpacePreserved } from 'roosterjs-content-model-dom';
import type { ContentModelBlockGroup, ElementProcessor } from 'roosterjs-content-model-types';

/** Each run of white space is tried once: mails can have thousands of spaces between two words. */
const lineBreakAtEdge = /^ *[\t\r\n\f][ \t\r\n\f]*|(?<![ \t\r\n\f]) *[\t\r\n\f][ \t\r\n\f]*$/g;

/** Whether a space would show at this place, which is neither the start of a line nor behind another. */
function isBehindWord({ blocks }: ContentModelBlockGroup): boolean {
  const line = blocks.at(-1);
  const previous = line?.blockType === 'Paragraph' ? line.segments.at(-1) : undefined;
  if (!previous || previous.segmentType === 'Br') return false;
  return previous.segmentType !== 'Text' || !previous.text.endsWith(' ');
}

/**
 * Reads a text of a received mail with only the white space that a browser shows. The core drops just the
 * spaces at the ends of a line: others would appear with the next edit beside them. It also knows
 * preformatted text only in whole blocks, but word processors mark each run. Changes the document.
 */
export const processReceivedText: ElementProcessor<Text> = (group, node, context) => {
  function process(text: string, edge: string): void {
    node.data = isBehindWord(group) ? text : text.replace(/^ +/, edge);
    context.defaultElementProcessors['#text']?.(group, node, context);
  }

  const { whiteSpace: ofBlock } = context.blockFormat;
  if (isWhiteSpacePreserved(ofBlock)) {
    context.defaultElementProcessors['#text']?.(group, node, context);
    return;
  }
  const styled = node.parentElement?.closest<HTMLElement>('[style*="white-space"]');
  const whiteSpace = styled?.style.whiteSpace ?? ofBlock;
  const hasSpaces = isWhiteSpacePreserved(whiteSpace);
  if (!hasSpaces && whiteSpace !== 'pre-line') {
    process(node.data.replace(lineBreakAtEdge, ' '), '');
    return;
  }
  for (const [index, line] of node.data.split(/\r?\n/).entries()) {
    if (index > 0) {
      const lineBreak = node.ownerDocument.createElement('br');
      context.elementProcessors.br?.(group, lineBreak, context);
    }
    if (hasSpaces) process(line.replaceAll('\t', '    ').replaceAll(/ (?= )/g, '\u00a0'), '\u00a0');
    else process(line, '');
  }
};
