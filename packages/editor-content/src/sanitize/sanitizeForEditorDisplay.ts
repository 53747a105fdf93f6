import { editorProfile, sanitizeHtml } from 'corvane-html-sanitizer';
import { parseInertHtml } from 'corvane-utils/dom';
import { dangerousHrefSanitizer } from './dangerousHrefSanitizer.ts';
import { inlineStyleTags } from './inlineStyleTags.ts';

/** Removed together with their content, where the shared sanitiser would keep some of the text. */
export const UNSAFE_DISPLAY_TAGS = ['script', 'iframe', 'object', 'embed', 'base', 'link', 'meta'];

/** Cleans HTML that is written straight into the editor, which has no frame to isolate it. */
export function sanitizeForEditorDisplay(html: string): string {
  const doc = parseInertHtml(html);
  inlineStyleTags(doc);
  for (const element of doc.querySelectorAll(UNSAFE_DISPLAY_TAGS.join())) element.remove();
  dangerousHrefSanitizer.preprocess(doc);
  // Event handler attributes, forms and the remaining script carriers go in this last step.
  return sanitizeHtml(doc.body.innerHTML, editorProfile);
}
