import { document2HtmlMailBody, parseInertHtml } from './inertHtmlDocument.ts';

/** A declaration that a mail must not bring along, its value as the page's engine writes it. */
export interface StylePurgeEntry {
  property: string;
  value: string;
}

/** Removes the given declarations from a mail's inline styles and style sheets. */
export function htmlMailContentPurgeStyle(
  html: string,
  stylesToBePurged: readonly StylePurgeEntry[],
): string {
  try {
    const mail = parseInertHtml(html);
    const purge = (style: CSSStyleDeclaration) => {
      for (const { property, value } of stylesToBePurged) {
        if (style.getPropertyValue(property) === value) style.removeProperty(property);
      }
    };
    for (const element of mail.querySelectorAll<HTMLElement>('[style]')) purge(element.style);
    for (const element of mail.querySelectorAll('style')) {
      if (!element.sheet) continue;
      const rules = [...element.sheet.cssRules];
      for (const rule of rules) {
        if (rule instanceof CSSStyleRule) purge(rule.style);
      }
      element.textContent = withoutEndTag(rules.map((rule) => rule.cssText).join('\n'));
    }
    return document2HtmlMailBody(mail);
  } catch (error) {
    console.error('Failed to purge the styles of a mail.', error);
    return html;
  }
}

/**
 * A style sheet may spell "</style>" with escapes, which its rules write out in plain: the HTML
 * would then end the sheet there and let the rest in as markup.
 */
const withoutEndTag = (css: string) => css.replaceAll('</', '<\\/');
