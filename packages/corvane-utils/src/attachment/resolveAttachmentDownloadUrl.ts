import { getFileExtensionByName } from 'corvane-spec';
import { attachmentParams } from './attachmentParams.ts';
import type { AttachmentReference } from './attachmentReference.ts';

/** The URL from which the service hands out an attachment. */
export function resolveAttachmentDownloadUrl(request: {
  attachment: AttachmentReference;
  apiHostPrefix: string;
  internalLinkPathPrefix: string;
  /** Writes a query in the record's order, without the absent values. */
  paramsSerializer: (params: Record<string, string | undefined>) => string;
}): string {
  const { attachment, apiHostPrefix, internalLinkPathPrefix, paramsSerializer } = request;
  const extension = getFileExtensionByName(attachment.fileName);
  const query = paramsSerializer({
    n: attachment.fileName,
    et: 'normal',
    ri: `${internalLinkPathPrefix}/internalLinks/refreshToken`,
    ...attachmentParams(attachment),
    ext: extension,
    octet: extension === 'pdf' ? '1' : undefined,
  });
  return `${apiHostPrefix}/attachment/downloadex?${query}`;
}
