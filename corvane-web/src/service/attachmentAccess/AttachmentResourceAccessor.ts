import type { EitherResult } from 'corvane-err-utils';
import type { AttachmentReference } from 'corvane-utils';

/** Turns an account's attachments and body images into URLs that the page can load. */
export interface AttachmentResourceAccessor {
  /** `objectId` is the id of the mail. */
  getAccessibleUrl: (attachment: {
    attachmentId: string;
    objectId: string;
    fileName: string;
    clientExtraInfo?: AttachmentReference['clientExtraInfo'];
  }) => Promise<EitherResult<string>>;
  /** Whether a `src` in a mail body addresses a resource of the account. */
  isEmbeddedAttachmentSrc: (src: string) => boolean;
  getAccessibleUrlFromEmbeddedAttachmentSrc: (image: {
    src: string;
  }) => Promise<EitherResult<string>>;
}
