import { isWhiteSpacePreserved } from 'roosterjs-content-model-dom';
import type { ContentModelBlockGroup, ElementProcessor } from 'roosterjs-content-model-types';

/** Each run of white space is tried once: mails can have thousands of spaces between two words. */
const foldedLine = /(?<![ \t\r\n\f]) *[\t\r\n\f][ \t\r\n\f]*/g;

/** Whether a space would show at this place, which is neither the start of a line nor behind another. */
function isBehindWord({ blocks }: ContentModelBlockGroup): boolean {
  const line = blocks.at(-1);
  const previous = line?.blockType === 'Paragraph' ? line.segments.at(-1) : undefined;
  if (!previous || previous.segmentType === 'Br') return false;
  return previous.segmentType !== 'Text' || !previous.text.endsWith(' ');
}

/** Whether a button or label ends here. Its last space doesn't show, but the first one behind it does. */
function isLastInBox(text: Text): boolean {
  let node: Node = text;
  while (!node.nextSibling && node.parentElement) {
    node = node.parentElement;
    if ((node as HTMLElement).style.display === 'inline-block') return true;
  }
  return false;
}

/** What `white-space` would be. Browsers copy text with the newer property alone. */
const whiteSpaceOf: Record<string, string> = {
  preserve: 'pre-wrap',
  'preserve-breaks': 'pre-line',
  'break-spaces': 'break-spaces',
};

function readWhiteSpace({ parentElement }: Text): string | undefined {
  const style = parentElement?.closest<HTMLElement>('[style*="white-space"]')?.style;
  return (
    style && (style.whiteSpace || whiteSpaceOf[style.getPropertyValue('white-space-collapse')])
  );
}

const createReader =
  (keepsPreformattedBlocks: boolean): ElementProcessor<Text> =>
  (group, node, context) => {
    const readByCore = () => context.defaultElementProcessors['#text']?.(group, node, context);

    function read(text: string, edge: string): void {
      node.data = isBehindWord(group) ? text : text.replace(/^ +/, edge);
      readByCore();
    }

    const { whiteSpace: ofBlock } = context.blockFormat;
    const isPreformatted = keepsPreformattedBlocks
      ? isWhiteSpacePreserved(ofBlock)
      : node.parentElement?.closest('pre');
    if (isPreformatted) {
      readByCore();
      return;
    }
    const whiteSpace = readWhiteSpace(node) ?? ofBlock;
    const hasSpaces = isWhiteSpacePreserved(whiteSpace);
    if (!hasSpaces && whiteSpace !== 'pre-line') {
      const text = node.data.replace(foldedLine, ' ');
      read(text.endsWith(' ') && isLastInBox(node) ? text.replace(/(?<! ) +$/, '') : text, '');
      return;
    }
    for (const [index, line] of node.data.split(/\r?\n/).entries()) {
      if (index > 0) {
        const lineBreak = node.ownerDocument.createElement('br');
        context.elementProcessors.br?.(group, lineBreak, context);
      }
      if (hasSpaces) read(line.replaceAll('\t', '    ').replaceAll(/ (?= )/g, '\u00a0'), '\u00a0');
      else read(line, '');
    }
  };

/**
 * Reads a text of a received mail with only the white space that a browser shows. The core drops just the
 * spaces at the ends of a line: others would appear with the next edit beside them. It also knows
 * preformatted text only in whole blocks, but word processors mark each run. Changes the document.
 */
export const processReceivedText = createReader(true);

/** Does the same for what is pasted, whose preformatted lines may join one that isn't. */
export const processPastedText = createReader(false);
