import { parseInertHtml } from './inertHtmlDocument.ts';
import { isElement, isText } from './nodeTypes.ts';

/** Marks the blocks in which the service lists the links of a mail's big attachments. */
export const bigAttachmentBlockClass = '__tervix__bigattach';
const bodyClass = '__tervix_email_body_block';

/** The containers of earlier mails that a mail quotes. */
export const bigAttachmentBodyQuoteSelector =
  'blockquote, #OLK_SRC_BODY_SECTION, .__tervix_previous_quote';

/**
 * Leaves out the link blocks of big attachments that the attachment list shows anyway. Blocks of
 * quoted mails stay, and so do those with any other link.
 */
export function hideBigAttachmentBlocksForDisplay(request: {
  body: string;
  attachmentUrls: readonly string[];
}): string {
  const { body, attachmentUrls } = request;
  if (attachmentUrls.length === 0 || !body.includes(bigAttachmentBlockClass)) return body;

  const mail = parseInertHtml(body);
  const wrapper = outerBodyWrapper(mail.body);
  const shownUrls = new Set<string | null>(attachmentUrls);
  const hidden = [...mail.body.querySelectorAll(`.${bigAttachmentBlockClass}`)].filter((block) => {
    const links = [...block.querySelectorAll('a[href]')];
    return (
      links.length > 0 &&
      links.every((link) => shownUrls.has(link.getAttribute('href'))) &&
      !isQuoted(block, wrapper)
    );
  });
  if (hidden.length === 0) return body;
  for (const block of hidden) block.remove();
  return mail.documentElement.outerHTML;
}

/** The one element that holds the whole mail, where there is one. */
function outerBodyWrapper(body: HTMLElement): Element | undefined {
  const content = [...body.childNodes].filter(
    (node) => isElement(node) || (isText(node) && node.data.trim() !== ''),
  );
  const [only] = content;
  return content.length === 1 && only && isElement(only) && only.classList.contains(bodyClass)
    ? only
    : undefined;
}

function isQuoted(block: Element, wrapper: Element | undefined): boolean {
  const parent = block.parentElement;
  const mailBody = parent?.closest(`body, .${bodyClass}`);
  return (
    Boolean(parent?.closest(bigAttachmentBodyQuoteSelector)) ||
    (mailBody?.localName !== 'body' && mailBody !== wrapper)
  );
}
