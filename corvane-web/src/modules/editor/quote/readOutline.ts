import type { MailParts } from './mailParts.ts';

/** What a reader sees around a text. A table as a whole may only be layout. */
const frameSigns = new Map([
  ['BLOCKQUOTE', '>'],
  ['OL', '-'],
  ['UL', '-'],
  ['TD', '|'],
  ['TH', '|'],
]);

/** The text of a mail with the quotes, lists and cells that it is in, and with its rules. */
export function readOutline({ body, text, getRange }: MailParts): string {
  let outline = '';
  let latestFrames = '';

  function visit(node: ChildNode, outerFrames: string) {
    const frames = outerFrames + (frameSigns.get(node.nodeName) ?? '');
    for (const child of node.childNodes) visit(child, frames);
    const sign = node.nodeName === 'HR' ? '―' : text.slice(...getRange([node]));
    if (node.hasChildNodes() || !sign) return;
    outline += frames === latestFrames ? sign : `\n${frames} ${sign}`;
    latestFrames = frames;
  }
  visit(body, '');
  return outline;
}
