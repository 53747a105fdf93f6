import { type HtmlParser, type ParsedHtmlElement, toMailBodyHtml } from './htmlParser.ts';

/** Marks the blocks in which the service lists the links of a mail's big attachments. */
const blockClass = '__tervix__bigattach';

const withoutSpaces = (text: string | null) => text?.replace(/\s+/g, '') ?? '';

/**
 * Removes links from the service's blocks, each with its row, and the blocks that have no other. Text
 * that they lack in `initialHtml` stays: Backspace can join the next line to a block.
 */
export function removeBigAttachmentLinks(
  html: string,
  { urls, initialHtml }: { urls: readonly string[]; initialHtml: string },
  htmlParser: HtmlParser,
): string {
  if (urls.length === 0 || !html.includes(blockClass)) return html;
  const initialBlocks = htmlParser
    .parse(initialHtml)
    .querySelectorAll(`.${blockClass}`)
    .map(({ textContent }) => withoutSpaces(textContent));
  const mail = htmlParser.parse(html);
  const isRemoved = (link: Pick<ParsedHtmlElement, 'getAttribute'>) =>
    urls.includes(link.getAttribute('href') ?? '');
  // The outermost come first, and take what is in them along.
  for (const element of mail.querySelectorAll(`.${blockClass}, .${blockClass} *`)) {
    const links = [...element.querySelectorAll('a[href]')];
    const isRow = links.length > 0 && links.every(isRemoved);
    if (!isRow && !isRemoved(element)) continue;
    const text = withoutSpaces(element.textContent);
    if (initialBlocks.some((block) => block.includes(text))) element.remove();
    else element.removeAttribute('href');
  }
  return toMailBodyHtml(mail);
}
