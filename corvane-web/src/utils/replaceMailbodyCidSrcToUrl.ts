import type { BasicError, EitherResult } from 'corvane-err-utils';
import { isTooComplexToRender } from 'corvane-utils';
import { parseInertHtml } from 'corvane-utils/dom';

/** Points the "cid:" images of a body at their attachments. Each attachment is looked up once. */
export async function replaceMailbodyCidSrcToUrl(params: {
  mailBody: string;
  cidAttachmentIdMap: ReadonlyMap<string, string>;
  getAttachmentDownloadUrl: (attachmentId: string) => Promise<EitherResult<string>>;
}): Promise<{ mailBodyWithUrl: string; errors: BasicError[] }> {
  const { mailBody, cidAttachmentIdMap, getAttachmentDownloadUrl } = params;
  if (isTooComplexToRender(mailBody)) return { mailBodyWithUrl: mailBody, errors: [] };
  const { head, body } = parseInertHtml(mailBody);
  const imagesById = Map.groupBy(body.querySelectorAll('img[src^="cid:" i]'), (image) =>
    cidAttachmentIdMap.get(image.getAttribute('src')?.slice('cid:'.length) ?? ''),
  );
  const lookups = [...imagesById].flatMap(([id, images]) => (id ? { id, images } : []));
  const errors = await Promise.all(
    lookups.map(async ({ id, images }) => {
      const url = await getAttachmentDownloadUrl(id);
      if (url.isErr()) return [url.value];
      for (const image of images) image.setAttribute('src', url.value);
      return [];
    }),
  );
  // The parser moves a leading style element into the head.
  const mailBodyWithUrl = lookups.length > 0 ? head.innerHTML + body.innerHTML : mailBody;
  return { mailBodyWithUrl, errors: errors.flat() };
}
