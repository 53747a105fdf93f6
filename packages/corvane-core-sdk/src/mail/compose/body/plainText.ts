import { convertPlainTextToHtml, invisibleMarkup, markupTag } from 'corvane-utils';
import type { HtmlParser } from './htmlParser.ts';

/** Converts plain text to HTML that shows the same lines and runs of spaces. */
export function plainToHtml(text: string): string {
  return convertPlainTextToHtml(text).replaceAll('&#39;', '&apos;');
}

const lineEndTag = /<\/(?:div|p|li)\s*>|<br\b[^<>]*>/i;

/** The words on both sides of such a tag are in two lines. */
const blockTag =
  /^<\/?(?:address|article|blockquote|center|dd|div|dl|dt|h[1-6]|hr|li|ol|p|pre|section|table|tr|ul)\b/i;

const cellTag = /^<t[dh]\b/i;

/** It can lack its end, if the HTML is cut off there. Its first line break doesn't show. */
const preformatted = /(<pre\b[^<>]*>)(?:\r?\n)?(.*?)(?=<\/pre\b|$)/gis;

/** Tags can contain line breaks, too, which stay as they are. */
const tagOrLineBreak = new RegExp(`${markupTag.source}|\\r?\\n`, 'gi');

const showLineBreaks = (html: string) =>
  html.replace(tagOrLineBreak, (part) => (part.startsWith('<') ? part : '<br>'));

// No HTML has these characters.
const blockMark = '\0';
const cellMark = '\x01';

/** Reduces HTML to its text and line breaks. */
export function htmlToPlain(html: string, htmlParser: HtmlParser): string {
  const encoded = html
    .replace(invisibleMarkup, '')
    .replace(preformatted, (_, tag, text) => tag + showLineBreaks(text))
    .split(lineEndTag)
    .map(toLines)
    .join('\n');
  // Inside an element, so that the parser keeps leading white space.
  return htmlParser.parse(`<div>${encoded.replaceAll('<', '&lt;')}`).body.text();
}

/** What is left between two ends of lines can still have a list below its text, or cells beside it. */
function toLines(html: string): string {
  const markTag = (tag: string) => {
    if (blockTag.test(tag)) return blockMark;
    return cellTag.test(tag) ? cellMark : '';
  };
  const [first = '', ...others] = html.replace(markupTag, markTag).split(blockMark).map(toLine);
  return others.reduce((lines, line) => {
    if (!line.trim()) return lines;
    return lines.trim() ? `${lines}\n${line}` : line;
  }, first);
}

const toLine = (text: string) =>
  joinSourceLines(text)
    .replace(new RegExp(`^ *${cellMark}`), '')
    .replace(new RegExp(` *${cellMark} *`, 'g'), '\t');

/** A line break in the source renders as a space between words, and as nothing at either end. */
function joinSourceLines(line: string): string {
  const parts = line.split(/[\r\n]+/);
  return parts
    .map((part, index) => (index > 0 ? part.trimStart() : part))
    .map((part, index) => (index < parts.length - 1 ? part.trimEnd() : part))
    .filter((part) => part !== '')
    .join(' ');
}
