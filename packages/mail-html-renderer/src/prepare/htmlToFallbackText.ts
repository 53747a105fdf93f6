/*
 * Strips the markup with regular expressions in a fixed order: hidden content goes first, then
 * white space of the source shrinks to spaces, so that the line breaks left at the end come from
 * block tags.
 */
import { decode } from 'html-entities';

const maxTextLength = 300_000;

const invisibleContent = /<!--[\s\S]*?(?:-->|$)|<(style|script|title)\b[\s\S]*?(?:<\/\1\s*>|$)/gi;
const tag = /<[/!?]?([a-z][a-z0-9]*)[^>]*(?:>|$)/gi;
const lineBreakingTag = /^(?:div|p|br|li|tr|h[1-6]|blockquote)$/i;

/** The text of HTML that is too complex to render, extracted without the browser's parser. */
export function htmlToFallbackText(html: string): string {
  const text = html
    .replace(invisibleContent, '')
    .replace(/\s+/g, ' ')
    .replace(tag, (_tag, name: string) => {
      if (lineBreakingTag.test(name)) return '\n';
      return /^t[dh]$/i.test(name) ? ' ' : '';
    })
    .replace(/\s+/g, (space) => (space.includes('\n') ? '\n' : ' '))
    .trim();
  // Decoding comes last, so an escaped `&lt;p&gt;` ends up as visible text instead of being
  // dropped as a tag.
  return decode(text.length > maxTextLength ? `${text.slice(0, maxTextLength)}…` : text);
}
