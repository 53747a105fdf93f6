import { type EitherResult, ok } from 'corvane-err-utils';
import { rewriteImageSources } from '../mailConversion/index.ts';
import type { OutgoingMail } from '../outgoingMail/index.ts';

/** A picture that the service holds: of another mail, or uploaded for this one. */
export interface PictureReference {
  contentId?: string;
  tempUrl?: string;
  objectId?: string;
  attachmentId?: string;
}

/** Resolves to a data URL. */
export type ReadPicture = (picture: PictureReference) => Promise<EitherResult<string>>;

/** Puts the pictures of a mail into its body, with which they are encrypted. */
export async function inlinePictures(
  mail: OutgoingMail,
  readPicture: ReadPicture,
): Promise<EitherResult<OutgoingMail>> {
  const { resourceList = [], body = '' } = mail;
  const urls = new Map<string, string>();
  for (const picture of resourceList) {
    if (!picture.contentId) continue;
    const read = await readPicture(picture);
    if (read.isErr()) return read;
    urls.set(`cid:${picture.contentId}`, read.value);
  }
  if (urls.size === 0) return ok(mail);
  return ok({
    ...mail,
    body: rewriteImageSources(body, (src) => urls.get(src)),
    resourceList: resourceList.filter(({ contentId }) => !contentId),
  });
}
