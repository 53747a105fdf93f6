import {
  convertPlainTextToHtml,
  escapeHtmlEntities,
  getHeaderInfoString,
  type QuoteHeaderInfo,
  type QuoteHeaderText,
} from 'corvane-utils';
import { bodySpecialClassNames } from './bodySpecialClassNames.ts';
import {
  getEventMailHeaderInfoString,
  type QuotedEventHeaderInfo,
  type QuotedEventLabels,
} from './eventQuoteHeader.ts';
import { type MailParser, type QuotedMailOptions, toMailBodyHtml } from './htmlParser.ts';
import { transformQuotedHtml } from './transformQuotedHtml.ts';
import { type UserFontSetting, userFontSettingToStyle } from './userFontSettingToStyle.ts';

/** A signature, a quoted body or an opening text. */
export interface BodyText {
  content: string;
  html: boolean;
}

export type QuotedBody = BodyText & Pick<QuotedMailOptions, 'blocksRemoteContent'>;

export type MailBodyQuote =
  | { type: 'mail'; body: QuotedBody; header: QuoteHeaderInfo; text: QuoteHeaderText }
  | { type: 'event'; body: BodyText; header: QuotedEventHeaderInfo; text: QuotedEventLabels };

/** The HTML that a compose starts with: the first line, the signature, then the quote. */
export function getMailDefaultBody({
  htmlParser,
  data: { signature, quote, initialBody },
  defaultFontStyle = {},
}: {
  htmlParser: MailParser;
  data: { signature?: BodyText; quote?: MailBodyQuote; initialBody?: BodyText };
  defaultFontStyle?: UserFontSetting;
}): string {
  const font = escapeHtmlEntities(userFontSettingToStyle(defaultFontStyle));
  const line = (html: string) => `<div style="clear:both;${font}">${html || '<br>'}</div>`;
  // Parsing balances the tags, so that an unclosed one cannot swallow what follows.
  const toHtml = ({ content, html }: BodyText) =>
    html ? toMailBodyHtml(htmlParser.parse(content)) : convertPlainTextToHtml(content);

  const blocks = [line(initialBody ? toHtml(initialBody) : '')];
  if (signature?.content) {
    const { signature: className } = bodySpecialClassNames;
    blocks.push(line(''), `<div class="${className}" style="${font}">${toHtml(signature)}</div>`);
  }
  if (quote) blocks.push(line(''), renderQuote(quote, htmlParser));
  return blocks.join('');
}

/** The body of a reply to, or a forward of, a mail. */
export function getMailBodyWithQuotes(
  data: {
    signature?: BodyText;
    quotedMailBody: QuotedBody;
    quotedHeaderInfo: QuoteHeaderInfo;
    initialBody?: BodyText;
  },
  text: QuoteHeaderText,
  defaultFontStyle: UserFontSetting | undefined,
  htmlParser: MailParser,
): string {
  const { signature, initialBody, quotedMailBody: body, quotedHeaderInfo: header } = data;
  const quote = { type: 'mail', body, header, text } as const;
  return getMailDefaultBody({
    htmlParser,
    defaultFontStyle,
    data: { signature, initialBody, quote },
  });
}

/** The body of a reply to, or a forward of, a meeting invitation. */
export function getQuotedEventMailData(
  data: { signature?: BodyText; body: BodyText; headerInfo: QuotedEventHeaderInfo },
  text: QuotedEventLabels,
  defaultFontStyle: UserFontSetting | undefined,
  htmlParser: MailParser,
): string {
  const { signature, body, headerInfo: header } = data;
  const quote = { type: 'event', body, header, text } as const;
  return getMailDefaultBody({ htmlParser, defaultFontStyle, data: { signature, quote } });
}

function renderQuote(quote: MailBodyQuote, htmlParser: MailParser): string {
  const header =
    quote.type === 'mail'
      ? getHeaderInfoString(quote.header, quote.text)
      : getEventMailHeaderInfoString(quote.header, quote.text);
  const { content, html, ...options }: QuotedBody = quote.body;
  const body = html
    ? transformQuotedHtml(content, htmlParser, options)
    : convertPlainTextToHtml(content);
  return `<blockquote class="${bodySpecialClassNames.quote}" style="margin:0">${header}<div>${body}</div></blockquote>`;
}
