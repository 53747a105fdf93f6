import { encode } from 'html-entities';
import { isDownloadAttachmentSchemeUri } from '#common/customProtocol/index.ts';
import { buildSignedAttachmentUri } from '../attachment/attachmentSignature.ts';
import { descendantsOf, parseHtml } from './htmlElements.ts';

type Rewrite = (url: string) => string | undefined;

/** What users read, and what the service's own buttons refer to. */
const textAttribute = /^(?:alt|title|_.*|data-.*)$/;
const remoteUrl = /^(?:https?:|ftp:|[/\\]{2})/i;

/**
 * Replaces the URLs of images and of backgrounds for which `rewrite` returns another; every other
 * byte stays.
 */
export function rewriteImageSources(
  html: string,
  rewrite: Rewrite,
  { includesAllResources = false } = {},
): string {
  const edits: { startOffset: number; endOffset: number; text: string }[] = [];
  for (const element of descendantsOf(parseHtml(html))) {
    for (const { prefix, name: localName, value } of element.attrs) {
      const name = (prefix ? `${prefix}:${localName}` : localName).toLowerCase();
      const rewriteOne = includesAllResources ? rewriteAnyAttribute : rewriteAttribute;
      const rewritten = rewriteOne(element.tagName, name, value, rewrite);
      const location = element.sourceCodeLocation?.attrs?.[name];
      if (location && rewritten !== undefined && rewritten !== value) {
        edits.push({ ...location, text: `${name}="${encode(rewritten)}"` });
      }
    }
    const [sheet] = element.tagName === 'style' ? element.childNodes : [];
    if (!sheet?.sourceCodeLocation || !('value' in sheet)) continue;
    const text = rewriteStyles(sheet.value, rewrite);
    if (text !== sheet.value) edits.push({ ...sheet.sourceCodeLocation, text });
  }
  // The parser moves misplaced table content, so document order is not source order.
  edits.sort((a, b) => a.startOffset - b.startOffset);

  let result = '';
  let position = 0;
  for (const { startOffset, endOffset, text } of edits) {
    result += html.slice(position, startOffset) + text;
    position = endOffset;
  }
  return result + html.slice(position);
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
  if (isLink || textAttribute.test(name)) return undefined;
  return rewrite(value) ?? rewriteStyles(value, rewrite);
}

/**
 * What can be a URL, with or without quotes around it. Browsers ignore a tab in a URL. The limit bounds
 * the memory of a match.
 */
const styleWord = /(?:[^ \n\r\f"'(),;\\]|\\[\da-f]{1,6}\s?|\\(?:\r\n|[\s\S])){1,2000}/gi;

const rewriteStyles = (css: string, rewrite: Rewrite) => {
  const rewriteUrl = (url: string) => (/:|^[/\\]/.test(url) ? rewrite(url) : undefined);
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

/** Matches every body that may hold an attachment URI, even one disguised by entities or breaks. */
const mayNameAttachment = new RegExp(
  `&#|&(?:tab|newline|bsol);|${[...'corvane-desktop'].join('\\s*')}`,
  'i',
);

/**
 * Points a mail's `cid:` images and backgrounds at its resources. Attachment URIs that the sender
 * wrote are dropped: they name files of other mail, which a reply would send along.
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
  if (resourceList.length === 0 && !mayNameAttachment.test(decodeStyleEscapes(body))) return body;
  const uris = new Map(
    resourceList.map(({ contentId, attachmentId, attachmentName: name }) => [
      `cid:${contentId}`,
      buildSignedAttachmentUri({ mailId, accountId, attachmentId, name }),
    ]),
  );
  return rewriteImageSources(body, (src) =>
    isDownloadAttachmentSchemeUri(src) ? '' : uris.get(src),
  );
}
