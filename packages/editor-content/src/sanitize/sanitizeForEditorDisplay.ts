import { editorProfile, sanitizeHtml } from 'corvane-html-sanitizer';
import { parseInertHtml } from 'corvane-utils/dom';
import { dangerousHrefSanitizer } from './dangerousHrefSanitizer.ts';
import { inlineStyleTags } from './inlineStyleTags.ts';

/** Removed together with their content, where the shared sanitiser would keep some of the text. */
export const UNSAFE_DISPLAY_TAGS = ['script', 'iframe', 'object', 'embed', 'base', 'link', 'meta'];

/**
 * Prepares a whole mail for a place inside another document: its style sheets become inline styles.
 * The result still has to be sanitised with the `editorProfile`.
 */
export function prepareForEditorDisplay(html: string): string {
  const doc = parseInertHtml(html);
  inlineStyleTags(doc);
  for (const element of doc.querySelectorAll(UNSAFE_DISPLAY_TAGS.join())) element.remove();
  dangerousHrefSanitizer.preprocess(doc);
  return doc.body.innerHTML;
}

/** Cleans HTML that is written straight into the editor, which has no frame to isolate it. */
export function sanitizeForEditorDisplay(html: string): string {
  // Event handler attributes, forms and the remaining script carriers go in this last step.
  return sanitizeHtml(prepareForEditorDisplay(html), editorProfile);
}
