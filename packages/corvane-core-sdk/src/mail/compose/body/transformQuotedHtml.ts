import { convertPlainTextToHtml, isTooComplexToRender } from 'corvane-utils';
import { bodySpecialClassNames } from './bodySpecialClassNames.ts';
import {
  type HtmlParser,
  type ParsedCssRule,
  type ParsedHtmlDocument,
  type ParsedHtmlElement,
  type ParsedStyle,
  toMailBodyHtml,
} from './htmlParser.ts';
import { mentionNodeClassName, mentionNodeFromQuoteClassName } from './mentions.ts';
import { htmlToPlain } from './plainText.ts';

/** With these, quoted content could float out of the compose area. */
const purgedPositions = ['absolute', 'fixed', 'sticky'];
const defaultQuoteMargin = '40px';

/** Prepares the HTML of a mail for being quoted inside another one. */
export function transformQuotedHtml(html: string, htmlParser: HtmlParser): string {
  // The reading pane shows such a mail as text, too.
  if (isTooComplexToRender(html)) return convertPlainTextToHtml(htmlToPlain(html, htmlParser));
  const mail = htmlParser.parse(htmlParser.withoutHiddenContent(html));
  try {
    cleanStyles(mail);
  } catch (error) {
    console.error('Failed to clean the styles of a quoted mail.', error);
  }
  for (const mention of mail.querySelectorAll(`.${mentionNodeClassName}`)) {
    mention.classList.add(mentionNodeFromQuoteClassName);
  }
  for (const name of Object.values(bodySpecialClassNames)) {
    for (const element of mail.querySelectorAll(`.${name}`)) element.classList.remove(name);
  }
  return toMailBodyHtml(mail);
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
  for (const element of mail.querySelectorAll('style')) {
    if (!element.sheet) continue;
    const rules = Array.from(element.sheet.cssRules);
    rules.forEach(purgeRule);
    // A rule may spell "</style>" with escapes; serialised plainly it would end the element.
    element.textContent = rules.map(({ cssText }) => cssText.replaceAll('</', '<\\/')).join('\n');
  }
}

function purgeRule(rule: ParsedCssRule): void {
  purgePosition(rule.style);
  Array.from(rule.cssRules ?? []).forEach(purgeRule);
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
