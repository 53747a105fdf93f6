import { encode } from 'html-entities';
import {
  buildDownloadAttachmentSchemeUri,
  isDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import { descendantsOf, getAttribute, parseHtml } from './htmlElements.ts';

/** Replaces the `src` of the images for which `rewrite` returns one; every other byte stays. */
export function rewriteImageSources(
  html: string,
  rewrite: (src: string) => string | undefined,
): string {
  const edits = [];
  for (const element of descendantsOf(parseHtml(html))) {
    const src = element.tagName === 'img' ? getAttribute(element, 'src') : undefined;
    const location = element.sourceCodeLocation?.attrs?.src;
    const newSrc = src === undefined ? undefined : rewrite(src);
    if (location && newSrc !== undefined) edits.push({ ...location, newSrc });
  }
  // The parser moves misplaced table content, so document order is not source order.
  edits.sort((a, b) => a.startOffset - b.startOffset);

  let result = '';
  let position = 0;
  for (const { startOffset, endOffset, newSrc } of edits) {
    result += `${html.slice(position, startOffset)}src="${encode(newSrc)}"`;
    position = endOffset;
  }
  return result + html.slice(position);
}

/** Matches every body that may hold an attachment URI, even one disguised by entities or breaks. */
const mayNameAttachment = new RegExp(
  `&#|&(?:tab|newline);|${[...'corvane-desktop'].join('\\s*')}`,
  'i',
);

/**
 * Points a mail's `cid:` images at its resources. Attachment URIs that the sender wrote are
 * dropped: they name files of other mail, which a reply would send along.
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
  if (resourceList.length === 0 && !mayNameAttachment.test(body)) return body;
  const uris = new Map(
    resourceList.map(({ contentId, attachmentId, attachmentName: name }) => [
      `cid:${contentId}`,
      buildDownloadAttachmentSchemeUri({ mailId, accountId, attachmentId, name }),
    ]),
  );
  return rewriteImageSources(body, (src) =>
    isDownloadAttachmentSchemeUri(src) ? '' : uris.get(src),
  );
}
