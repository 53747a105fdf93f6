/*
 * Finds the URL of an attachment and hands it to the host's download under a cleaned name.
 * Ordinary attachments need a URL first, which may fail, while large ones bring their own link,
 * which may lead to another server. Failures are shown to the user here, so callers get no error
 * to handle.
 */
import type { AttachmentEntry } from 'corvane-core-sdk';
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { BigAttachmentEntry } from 'corvane-request-routes';
import { resolveAttachmentDownloadUrl, serializeQuery } from 'corvane-utils';
import {
  useAccessPolicyPermissions,
  useCoreSDK,
  useFeatureSet,
  useLateDownload,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useBodyLinkClickHandler } from '../../body/index.ts';
import { toPlainFileName } from './fileNames.ts';

/** Saving an attachment. The caller enforces `isOffered` and `isAllowed`. */
export function useAttachmentDownload() {
  const { t } = useTranslation();
  const { accountId, accountEndpoint, attachmentResourceAccessor } = useCoreSDK();
  const { apiOrigin, internalLinkPathPrefix } = accountEndpoint;
  const { message, downloadFile } = useUserAgent();
  const startDownload = useLateDownload();
  const openLink = useBodyLinkClickHandler({});
  const policy = useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare;
  const showError = useShowError();

  async function getUrl(attachment: AttachmentEntry) {
    // The host's own URLs name a mail, so an event's file comes straight from the service.
    if (attachment.objectType === QueryMimeItemsStorageTypes.Calendar) {
      return resolveAttachmentDownloadUrl({
        attachment,
        apiHostPrefix: apiOrigin,
        internalLinkPathPrefix,
        paramsSerializer: serializeQuery,
      });
    }
    // A failure is shown here and becomes undefined, on which callers just stop.
    const url = await attachmentResourceAccessor.getAccessibleUrl(attachment);
    if (url.isOk()) return url.value;
    showError(url.value, 'mail.attachment.download.link.failed');
    return undefined;
  }

  async function downloadBig({ downloadUrl = '', fileName }: BigAttachmentEntry) {
    // `URL.parse` returns null for a malformed link where `new URL` would throw. A relative link
    // such as "/a" is resolved against the API's origin and so counts as our own.
    const url = downloadUrl ? URL.parse(downloadUrl, apiOrigin) : null;
    if (!url) return void message.error(t('mail.attachment.download.link.failed'));
    // Our own downloads carry the account's token, which no other server may see.
    if (url.origin !== apiOrigin) return openLink(url.href);
    await downloadFile(accountId, url.href, toPlainFileName(fileName));
  }

  // A policy that is neither "allowed" nor "denied" blocks the download without giving a reason.
  return {
    isOffered: !useFeatureSet().disableMailAttachmentDownload,
    isAllowed: policy === 'allowed',
    deniedTooltip: policy === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
    getUrl,
    downloadBig,
    async download(attachment: AttachmentEntry) {
      // Must come before the wait for the URL, so that the download is tied to the moment of the
      // click. If no URL is found, the returned function is simply not used.
      const downloadWhenAwaited = startDownload();
      const url = await getUrl(attachment);
      if (url) downloadWhenAwaited(accountId, url, toPlainFileName(attachment.fileName));
    },
  };
}
