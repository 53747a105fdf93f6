import type { CoreApiAttachment } from 'corvane-incremental-sync';
import { lookup } from 'mime-types';

const CONTENT_ID_DOMAIN = 'export.corvane.invalid';
const CID_REFERENCE = /cid:<?([^"'<>\s)]+)>?/gi;

export interface InlinePlan {
  htmlBody: string | undefined;
  /** By position in the mail's resource list. */
  images: Map<number, { contentId: string; mimeType: string }>;
}

export function getInlineImageMimeType(name: string): string | undefined {
  // A name without a dot counts as an extension.
  const extension = /[^/\\]\.([^./\\]+)[/\\]*$/.exec(`x.${name}`)?.[1]?.toLowerCase() ?? '';
  if (extension === 'avci' || extension === 'avcs') return `image/${extension}`;
  const mimeType = lookup(extension) || '';
  return mimeType.startsWith('image/') ? mimeType : undefined;
}

/** Assigns each image that the body shows a Content-ID that a PST file accepts. */
export function prepareInlineResources(
  htmlBody: string | undefined,
  resources: readonly CoreApiAttachment[],
): InlinePlan {
  const images: InlinePlan['images'] = new Map();
  if (!htmlBody || resources.length === 0) return { htmlBody, images };
  const byContentId = new Map(
    resources.map(({ contentId, name }, position) => [
      contentId?.toLowerCase(),
      { position, mimeType: getInlineImageMimeType(name) },
    ]),
  );
  // One pass: in a mail that was exported before, a new id can equal another image's old one.
  const rewritten = htmlBody.replace(CID_REFERENCE, (reference, oldId: string) => {
    const resource = byContentId.get(oldId.toLowerCase());
    if (!resource?.mimeType) return reference;
    const contentId = `inline-${resource.position + 1}@${CONTENT_ID_DOMAIN}`;
    images.set(resource.position, { contentId, mimeType: resource.mimeType });
    // Without an opening bracket, a ">" ends the tag of an unquoted attribute.
    const endsTag = reference.endsWith('>') && !reference.includes('<');
    return `cid:${contentId}${endsTag ? '>' : ''}`;
  });
  return { htmlBody: rewritten, images };
}
