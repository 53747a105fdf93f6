import {
  convertPlainTextToHtml,
  formatListNumber,
  invisibleMarkup,
  markupTag,
} from 'corvane-utils';
import type { HtmlParser } from './htmlParser.ts';

/** Converts plain text to HTML that shows the same lines and runs of spaces. */
export function plainToHtml(text: string): string {
  return convertPlainTextToHtml(text).replaceAll('&#39;', '&apos;');
}

const lineEndTag = /<\/(?:div|p|li)\s*>|<br\b[^<>]*>/i;

/** The text of a list item or cell can be in a block, which begins and ends no line of its own. */
const startOfItemText = /(<(?:li|t[dh])\b[^<>]*>)\s*<(?:div|p)\b[^<>]*>/gi;
const endOfItemText = /<\/(?:div|p)\s*>\s*(?=<\/(?:li|t[dh])\s*>)/gi;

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

const readAttribute = (tag: string, name: string) =>
  new RegExp(`\\s${name}\\s*=\\s*(?:"([^"]*)|'([^']*)|([^\\s>]+))`, 'i')
    .exec(tag)
    ?.slice(1)
    .find((value) => value !== undefined);

const readNumber = (tag: string, name: string) => {
  const digits = /^-?\d{1,9}$/.exec(readAttribute(tag, name) ?? '');
  return digits ? Number(digits[0]) : undefined;
};

const maxIndent = 9;

const numberFormats: Readonly<Record<string, string>> = {
  a: 'lowerLetter',
  'lower-alpha': 'lowerLetter',
  'lower-latin': 'lowerLetter',
  A: 'upperLetter',
  'upper-alpha': 'upperLetter',
  'upper-latin': 'upperLetter',
  i: 'lowerRoman',
  'lower-roman': 'lowerRoman',
  I: 'upperRoman',
  'upper-roman': 'upperRoman',
};

const readMarkerType = (tag: string) =>
  /list-style(?:-type)?\s*:\s*([\w-]+)/i.exec(readAttribute(tag, 'style') ?? '')?.[1] ??
  readAttribute(tag, 'type');

/** Writes out the text that a page shows without containing it: list markers and labels of buttons. */
function writeOutLabels(html: string): string {
  const lists: { type: string | undefined; next: number | undefined }[] = [];

  function toMarker(item: string): string {
    const list = lists.at(-1);
    const type = readMarkerType(item) ?? list?.type;
    if (!list || type === 'none') return '';
    const indent = '   '.repeat(Math.min(lists.length - 1, maxIndent));
    if (list.next === undefined) return `${indent}- `;
    const number = readNumber(item, 'value') ?? list.next;
    list.next = number + 1;
    return `${indent}${formatListNumber(number, numberFormats[type ?? ''] ?? '')}. `;
  }

  return html.replace(markupTag, (tag) => {
    switch (/^<\/?[a-z]+/i.exec(tag)?.[0].toLowerCase()) {
      case '<ol':
        lists.push({ type: readMarkerType(tag), next: readNumber(tag, 'start') ?? 1 });
        return tag;
      case '<ul':
        lists.push({ type: readMarkerType(tag), next: undefined });
        return tag;
      case '</ol':
      case '</ul':
        lists.pop();
        return tag;
      case '<li':
        return tag + toMarker(tag);
      case '<input': {
        const isButton = readAttribute(tag, 'type')?.toLowerCase() === 'button';
        return isButton ? (readAttribute(tag, 'value') ?? '').replaceAll('<', '&lt;') : '';
      }
      default:
        return tag;
    }
  });
}

/** Reduces HTML to its text and line breaks. Mentions, which are buttons, keep their names. */
export function htmlToPlain(html: string, htmlParser: HtmlParser): string {
  const items = html
    .replace(invisibleMarkup, '')
    .replace(startOfItemText, '$1')
    .replace(endOfItemText, '');
  const encoded = writeOutLabels(items)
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
