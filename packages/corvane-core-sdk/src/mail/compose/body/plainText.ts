import { convertPlainTextToHtml, invisibleMarkup, markupTag } from 'corvane-utils';
import type { HtmlParser } from './htmlParser.ts';

/** Converts plain text to HTML that shows the same lines and runs of spaces. */
export function plainToHtml(text: string): string {
  return convertPlainTextToHtml(text).replaceAll('&#39;', '&apos;');
}

const lineEndTag = /<\/(?:div|p|li)\s*>|<br\b[^<>]*>/i;

/** Reduces HTML to its text and line breaks. */
export function htmlToPlain(html: string, htmlParser: HtmlParser): string {
  const encoded = html
    .replace(invisibleMarkup, '')
    .split(lineEndTag)
    .map((line) => joinSourceLines(line.replace(markupTag, '')))
    .join('\n');
  // Inside an element, so that the parser keeps leading white space.
  return htmlParser.parse(`<div>${encoded.replaceAll('<', '&lt;')}`).body.text();
}

/** A line break in the source renders as a space between words, and as nothing at either end. */
function joinSourceLines(line: string): string {
  const parts = line.split(/[\r\n]+/);
  return parts
    .map((part, index) => (index > 0 ? part.trimStart() : part))
    .map((part, index) => (index < parts.length - 1 ? part.trimEnd() : part))
    .filter((part) => part !== '')
    .join(' ');
}
