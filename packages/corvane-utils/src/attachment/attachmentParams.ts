/*
 * Translates an attachment reference into the short keys that the download URL and the preview
 * request share.
 */
import type { AttachmentReference } from './attachmentReference.ts';

/** The parameters by which requests name an attachment. */
export function attachmentParams({
  objectId,
  attachmentId,
  owner,
  objectType,
  clientExtraInfo,
}: AttachmentReference) {
  const delegate = clientExtraInfo?.confidentialityDelegate;
  // Missing values stay as undefined keys; the download URL's serializer drops them.
  return {
    m: objectId,
    f: attachmentId,
    e: owner,
    ce: delegate?.owner,
    cm: delegate?.mailId,
    t: objectType === 'mail' ? undefined : objectType,
  };
}
