import { bodySpecialClassNames, editedCopyClassName } from './bodySpecialClassNames.ts';
import {
  type MailParser,
  type ParsedHtmlDocument,
  type ParsedHtmlElement,
  type ParsedStyle,
  type QuotedMailOptions,
  toMailBodyHtml,
} from './htmlParser.ts';
import { mentionNodeClassName, mentionNodeFromQuoteClassName } from './mentions.ts';

/** With these, quoted content could float out of the compose area. */
const purgedPositions = ['absolute', 'fixed', 'sticky'];
const defaultQuoteMargin = '40px';

/** Prepares the HTML of a mail for being quoted inside another one. */
export function transformQuotedHtml(
  html: string,
  htmlParser: MailParser,
  options?: QuotedMailOptions,
): string {
  const mail = htmlParser.parseQuotedMail(html, options);
  try {
    cleanStyles(mail);
  } catch (error) {
    console.error('Failed to clean the styles of a quoted mail.', error);
  }
  for (const mention of mail.querySelectorAll(`.${mentionNodeClassName}`)) {
    mention.classList.add(mentionNodeFromQuoteClassName);
  }
  for (const name of [...Object.values(bodySpecialClassNames), editedCopyClassName]) {
    for (const element of mail.querySelectorAll(`.${name}`)) element.classList.remove(name);
  }
  return toMailBodyHtml(mail);
}

/** What only a document of its own can have: an editor would lose it. */
const documentMarkup = /<(?:html|body|style)\b/i;

/**
 * Prepares the HTML of a stored mail for being written on. It can be the user's own text, of which
 * nothing may get lost: on a phone with a dark theme, white text is written without a background.
 */
export function toEditableHtml(
  html: string,
  htmlParser: MailParser,
  { isReceived = false } = {},
): string {
  const keepAnyLink = !isReceived;
  // The editor sends the unedited parts of these as they are. It keeps the style sheets of a quote off
  // the user's text by itself.
  const hasOriginal = [bodySpecialClassNames.quote, editedCopyClassName].some((name) =>
    html.includes(name),
  );
  if (hasOriginal || !documentMarkup.test(html)) {
    return toMailBodyHtml(htmlParser.parseQuotedMail(html, { keepLook: true, keepAnyLink }));
  }
  const mail = htmlParser.parseQuotedMail(html, { keepInvisibleText: true, keepAnyLink });
  return `<div class="${editedCopyClassName}">${toMailBodyHtml(mail)}</div>`;
}

/** Recognises the div in which an earlier quote collapse left the default blockquote margins. */
export function isLegacyCollapsedQuoteWrapper(element: ParsedHtmlElement): boolean {
  const margin = (side: string) => element.style?.getPropertyValue(`margin-${side}`);
  const child = element.children[0];
  return (
    element.localName === 'div' &&
    margin('top') === '14px' &&
    margin('bottom') === '14px' &&
    margin('right') === defaultQuoteMargin &&
    (margin('left') === '0px' || margin('left') === defaultQuoteMargin) &&
    element.children.length === 1 &&
    child?.localName === 'div' &&
    child.getAttribute('class') === ''
  );
}

function cleanStyles(mail: ParsedHtmlDocument): void {
  for (const element of mail.querySelectorAll('[style], blockquote')) {
    purgePosition(element.style);
    normaliseQuoteMargins(element);
  }
}

function purgePosition(style: ParsedStyle | undefined): void {
  if (style && purgedPositions.includes(style.getPropertyValue('position'))) {
    style.removeProperty('position');
  }
}

/** Default side margins would add up with every reply. Margins that an author chose stay. */
function normaliseQuoteMargins(element: ParsedHtmlElement): void {
  if (element.localName !== 'blockquote' && !isLegacyCollapsedQuoteWrapper(element)) return;
  for (const property of ['margin-left', 'margin-right']) {
    const margin = element.style?.getPropertyValue(property);
    if (!margin || margin === defaultQuoteMargin) element.style?.setProperty(property, '0');
  }
}
