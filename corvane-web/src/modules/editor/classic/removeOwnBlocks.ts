/** The classic editor puts text without a block, such as what was plain text before, into one like this. */
const isOwnBlock = ({ tagName, attributes }: Element) =>
  tagName === 'DIV' && attributes.length === 1 && attributes[0]?.value === 'margin: 0px;';

/**
 * For a mail that becomes plain text, where the end of each block and each line break end a line. Whenever
 * it has been plain text before, the editor's own blocks would add another one.
 */
export function removeOwnBlocks(html: string): string {
  const { body } = new DOMParser().parseFromString(`<body>${html}`, 'text/html');
  const blocks = [...body.children].filter(isOwnBlock);
  if (body.childNodes.length === 1 && blocks[0]) return blocks[0].innerHTML;
  for (const { lastChild } of blocks) {
    // Behind the last words of a block, a line break doesn't show.
    const isHidden = lastChild?.nodeName === 'BR' && lastChild.previousSibling?.textContent?.trim();
    if (isHidden) lastChild.remove();
  }
  return body.innerHTML;
}
