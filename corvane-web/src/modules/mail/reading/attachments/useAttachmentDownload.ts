import type { AttachmentEntry } from 'corvane-core-sdk';
import {
  useAccessPolicyPermissions,
  useCoreSDK,
  useFeatureSet,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { toPlainFileName } from './fileNames.ts';

/** Saving an attachment. The caller enforces `isOffered` and `isAllowed`. */
export function useAttachmentDownload() {
  const { t } = useTranslation();
  const { accountId, attachmentResourceAccessor } = useCoreSDK();
  const { downloadFile } = useUserAgent();
  const policy = useAccessPolicyPermissions().mailAndAttachmentDownloadAndShare;
  const showError = useShowError();

  async function getUrl(attachment: AttachmentEntry) {
    const url = await attachmentResourceAccessor.getAccessibleUrl(attachment);
    if (url.isOk()) return url.value;
    showError(url.value, 'mail.attachment.download.link.failed');
    return undefined;
  }

  return {
    isOffered: !useFeatureSet().disableMailAttachmentDownload,
    isAllowed: policy === 'allowed',
    deniedTooltip: policy === 'denied' ? t('iam.operation.denied.tooltip') : undefined,
    getUrl,
    async download(attachment: AttachmentEntry) {
      const url = await getUrl(attachment);
      if (url) await downloadFile(accountId, url, toPlainFileName(attachment.fileName));
    },
  };
}
