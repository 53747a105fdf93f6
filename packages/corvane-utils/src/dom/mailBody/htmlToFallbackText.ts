import { breakLongWords } from 'corvane-spec';
import { parseInertHtml } from './inertHtmlDocument.ts';

/** A comment, an element whose content is no text, or a tag. Whatever is unterminated ends the text. */
const markup =
  /<!--[\s\S]*?(?:-->|$)|<(style|script|title)\b[\s\S]*?(?:<\/\1\s*>|$)|<[/!?]?([a-z][a-z0-9]*)[^>]*(?:>|$)/gi;
const lineBreakingTag = /^(?:div|p|br|li|tr|h[1-6]|blockquote)$/i;

let latest: { html: string; text: string } | undefined;

/** The text of HTML that is too complex to render. Its markup never reaches the browser's parser. */
export function htmlToFallbackText(html: string): string {
  // Extracting the text of a 20 MB mail takes a second, and several views show the same mail.
  if (latest?.html !== html) latest = { html, text: extractText(html) };
  return latest.text;
}

function extractText(html: string): string {
  const parts: string[] = [];
  let position = 0;
  for (const { 0: match, 2: name = '', index } of html.matchAll(markup)) {
    if (index > position) parts.push(html.slice(position, index).replace(/\s+/g, ' '));
    if (lineBreakingTag.test(name)) parts.push('\n');
    else if (/^t[dh]$/i.test(name)) parts.push(' ');
    position = index + match.length;
  }
  parts.push(html.slice(position).replace(/\s+/g, ' '));
  const text = parts.join('').replace(/\s{2,}/g, (space) => (space.includes('\n') ? '\n' : ' '));
  return breakLongWords(parseInertHtml(text.trim().replaceAll('<', '&lt;')).body.textContent);
}
