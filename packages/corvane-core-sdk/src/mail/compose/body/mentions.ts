import type { HtmlParser } from './htmlParser.ts';

/** Marks a mention of a person. The element's `title` holds the email address. */
export const mentionNodeClassName = '__tervix_at_block_';

/** Additionally marks the mentions inside a quoted mail. */
export const mentionNodeFromQuoteClassName = '__tervix_at_block_from_quote_';

/** The email addresses that the author mentions, in document order and including duplicates. */
export function resolveMailBodyMentionedEmails(htmlParser: HtmlParser, html: string): string[] {
  if (!html.includes(mentionNodeClassName)) return [];
  return htmlParser
    .parse(html)
    .querySelectorAll(`.${mentionNodeClassName}:not(.${mentionNodeFromQuoteClassName})`)
    .map((mention) => mention.getAttribute('title')?.trim() ?? '')
    .filter((email) => email !== '');
}
