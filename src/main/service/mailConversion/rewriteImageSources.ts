import { decode, encode } from 'html-entities';
import { isDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { buildSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import { decodePercent, signOwnFileUrl } from '../attachment/serviceFileUrl.ts';
import { changeApartFromEmbeddedFiles } from './apartFromEmbeddedFiles.ts';
import { descendantsOf, parseHtml } from './htmlElements.ts';

/** `isPart` is set for a word of a style sheet or of a list, which may be cut from a longer URL. */
type Rewrite = (url: string, isPart?: boolean) => string | undefined;

/** What users read, and what the service's own buttons refer to. */
const textAttribute = /^(?:alt|title|_.*|data-.*)$/;
/** Can't load anything. A large file is a mark with hyphens here. */
const embeddedData = /^data:[^,]{0,100};base64,[\w+/=-]*$/i;
const remoteUrl = /^(?:https?:|ftp:|[/\\]{2})/i;

/**
 * Replaces the URLs of images and of backgrounds for which `rewrite` returns another, and removes those
 * for which it returns an empty string; every other byte stays.
 */
export const rewriteImageSources = (
  html: string,
  rewrite: Rewrite,
  { includesAllResources = false } = {},
): string =>
  changeApartFromEmbeddedFiles(html, (shortHtml) =>
    rewriteSources(
      // Whether its content is text or HTML depends on who reads it.
      includesAllResources ? shortHtml.replace(/(<\/?)noscript/gi, '$1span') : shortHtml,
      rewrite,
      includesAllResources,
    ),
  );

function rewriteSources(html: string, rewrite: Rewrite, includesAllResources: boolean): string {
  const edits: { startOffset: number; endOffset: number; text: string }[] = [];
  const repeated: typeof edits = [];
  let end = html.length;
  const document = parseHtml(html, {
    onStop(offset) {
      if (includesAllResources) end = offset;
    },
    onRepeatedAttribute: includesAllResources
      ? (offset) => repeated.push({ startOffset: offset, endOffset: offset, text: '-' })
      : undefined,
  });
  for (const element of descendantsOf(document)) {
    for (const { prefix, name: localName, value } of element.attrs) {
      const name = (prefix ? `${prefix}:${localName}` : localName).toLowerCase();
      const rewriteOne = includesAllResources ? rewriteAnyAttribute : rewriteAttribute;
      const rewritten = rewriteOne(element.tagName, name, value, rewrite);
      const location = element.sourceCodeLocation?.attrs?.[name];
      if (location && rewritten !== undefined && rewritten !== value) {
        // An empty URL would stand for the page that shows it, whose URL is copied along.
        edits.push({ ...location, text: rewritten && `${name}="${encode(rewritten)}"` });
      }
    }
    const [sheet] = element.tagName === 'style' ? element.childNodes : [];
    if (!sheet?.sourceCodeLocation || !('value' in sheet)) continue;
    const text = rewriteStyles(sheet.value, rewrite);
    if (text !== sheet.value) edits.push({ ...sheet.sourceCodeLocation, text });
  }
  // One would take the place of the one that is removed. In other HTML, and in plain text, they stay.
  if (edits.length > 0) edits.push(...repeated);
  // The parser moves misplaced table content, so document order is not source order.
  edits.sort((a, b) => a.startOffset - b.startOffset);

  let result = '';
  let position = 0;
  for (const { startOffset, endOffset, text } of edits) {
    if (startOffset >= end) break;
    result += html.slice(position, startOffset) + text;
    position = endOffset;
  }
  // What is too complex to be checked becomes plain text.
  return result + html.slice(position, end) + html.slice(end).replace(/<[^>]*>?/g, ' ');
}

function rewriteAttribute(tagName: string, name: string, value: string, rewrite: Rewrite) {
  if (name === 'style') return rewriteStyles(value, rewrite);
  return name === 'background' || (tagName === 'img' && name === 'src')
    ? rewrite(value)
    : undefined;
}

/** There are too many ways to load something to list them, so only links keep what they name. */
function rewriteAnyAttribute(tagName: string, name: string, value: string, rewrite: Rewrite) {
  const isLink = /^(?:xlink:)?href$/.test(name) && /^(?:a|area)$/.test(tagName);
  if (isLink || textAttribute.test(name) || embeddedData.test(value)) return undefined;
  return rewrite(value) ?? rewriteStyles(value, rewrite);
}

/**
 * What can be a URL, with or without quotes around it. Browsers ignore a tab in a URL. The limit bounds
 * the memory of a match.
 */
const styleWord = /(?:[^ \n\r\f"'(),;\\]|\\[\da-f]{1,6}\s?|\\(?:\r\n|[\s\S])){1,2000}/gi;

const rewriteStyles = (css: string, rewrite: Rewrite) => {
  const rewriteUrl = (url: string) => (/:|^[/\\]/.test(url) ? rewrite(url, true) : undefined);
  return css.replace(
    styleWord,
    // Some attributes are no styles, and a backslash there is a slash.
    (word) => rewriteUrl(decodeStyleEscapes(word).trim()) ?? rewriteUrl(word) ?? word,
  );
};

/** An escaped line break continues a text on the next line. */
const decodeStyleEscapes = (css: string) =>
  css.replace(/\\(?:([\da-f]{1,6})\s?|\r?[\n\f]|\r|(.))/gi, (_, hex?: string, character = '') => {
    const code = Number.parseInt(hex ?? '', 16);
    return code <= 0x10ffff ? String.fromCodePoint(code) : character;
  });

/** Takes out what would load from the web, and so tell the sender that the mail was opened. */
export const removeRemoteResources = (html: string) =>
  rewriteImageSources(
    html,
    (url) => (remoteUrl.test(url.replace(/[\t\r\n]/g, '').trim()) ? '' : undefined),
    { includesAllResources: true },
  );

const spaced = (word: string) => new RegExp([...word].join('\\s*'), 'i');
const [attachment, download] = [spaced('attachment'), spaced('download')];
const escapedLetter = /&#|&(?:tab|newline);|%[4-7][\da-f]|\\/i;

/** Whether HTML may name a file of the mailbox, even disguised by entities, escapes or breaks. */
export function mayNameFile(html: string): boolean {
  const isNamed = (text: string) => attachment.test(text) && download.test(text);
  if (isNamed(html)) return true;
  return escapedLetter.test(html) && isNamed(decodePercent(decodeStyleEscapes(decode(html))));
}

/**
 * Points a mail's `cid:` images and backgrounds at its resources. URLs of other mail's files, which
 * only the sender can have written, are dropped: a reply would send the files along.
 */
export function replaceMailBodyCidSrcToEmbeddedAttachmentUri({
  body,
  resourceList,
  accountId,
  mailId,
}: {
  body: string;
  resourceList: { contentId: string; attachmentId: string; attachmentName: string }[];
  accountId: string;
  mailId: string;
}): string {
  const includesAllResources = mayNameFile(body);
  if (resourceList.length === 0 && !includesAllResources) return body;
  const uris = new Map(
    resourceList.map(({ contentId, attachmentId, attachmentName: name }) => [
      `cid:${contentId}`,
      buildSignedAttachmentUri({ mailId, accountId, attachmentId, name }),
    ]),
  );
  const owner = { accountId, ids: new Set([mailId]) };
  return rewriteImageSources(
    body,
    (src) =>
      isDownloadAttachmentSchemeUri(src) ? '' : (uris.get(src) ?? signOwnFileUrl(src, owner)),
    { includesAllResources },
  );
}
