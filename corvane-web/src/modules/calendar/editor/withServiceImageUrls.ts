import { resolveAttachmentDownloadUrl, serializeQuery } from 'corvane-utils';
import {
  isDownloadAttachmentSchemeUri,
  parseDownloadAttachmentSchemeUri,
} from '#common/customProtocol/index.ts';
import type { CoreSDK } from '#web/hooks/index.ts';
import { transformImageSrcInHtml } from '#web/modules/editor/index.ts';

/** An image taken from a mail has a URI that only this client loads; the service must copy it. */
export async function withServiceImageUrls(
  { accountId, accountEndpoint, deps }: CoreSDK,
  html: string,
): Promise<string> {
  const owner = await deps.getUserSettingField('email');
  return transformImageSrcInHtml(html, (src) => {
    const parsed = isDownloadAttachmentSchemeUri(src) && parseDownloadAttachmentSchemeUri(src);
    if (!parsed || parsed.isErr() || (parsed.value.accountId ?? accountId) !== accountId)
      return src;
    const { mailId: objectId, attachmentId, name: fileName } = parsed.value;
    return resolveAttachmentDownloadUrl({
      attachment: { objectType: 'mail', objectId, attachmentId, fileName, owner },
      apiHostPrefix: '',
      internalLinkPathPrefix: accountEndpoint.internalLinkPathPrefix,
      paramsSerializer: serializeQuery,
    });
  });
}
