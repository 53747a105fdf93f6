/*
 * Decides which attachment operations a mail offers and wraps each in the checks it needs.
 * `useAttachmentDownload` supplies the URLs, single downloads and general permission; this hook
 * adds the mail's own limits, such as spam and encryption, as well as packaging, opening and
 * copying. `offer` is the one gate that the returned operations pass through, so a new operation
 * should go through it too.
 */
import { MessageContentWithAction } from 'corvane-component';
import type { AttachmentEntry, MailDetail } from 'corvane-core-sdk';
import { ErrorMessage } from '#web/components/index.ts';
import {
  useCoreSDK,
  useFeatureSet,
  useLateDownload,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { mailCryptoFailureTexts } from '#web/service/mailCrypto/failureTexts.ts';
import { copyReadAttachment } from '../../shared/attachmentClipboard.ts';
import { isOperationForbidden, isSpam } from '../mailFacts.ts';
import { getPackageFileName, toPlainFileName } from './fileNames.ts';
import { useAttachmentDownload } from './useAttachmentDownload.ts';

/**
 * Messages with the same key replace each other, so the progress notice turns into the error or
 * the warning instead of staying beside it.
 */
const packagingToastKey = 'package-attachments';

/** An operation that isn't offered is undefined; one that is offered runs only while `canDownload`. */
export function useMailAttachmentOperations(mail: MailDetail) {
  const { t } = useTranslation();
  const { accountId, accountEndpoint, mailSDK } = useCoreSDK();
  const { message, downloadFileToTempAndOpen } = useUserAgent();
  const startDownload = useLateDownload();
  const { e2eeMail } = useFeatureSet();
  const { getUrl, download, downloadBig, ...permission } = useAttachmentDownload();
  const showError = useShowError();
  const { mailId, subject, attachList, bigAttachList = [] } = mail;
  const { confidentialityForSave, endToEndEncrypted } = mail;
  const { apiOrigin } = accountEndpoint;

  // An encrypted mail needs express consent from the feature set: if `e2eeMail` is missing, its
  // attachments aren't offered.
  const isOffered =
    permission.isOffered &&
    !isOperationForbidden(mail) &&
    (!endToEndEncrypted || Boolean(e2eeMail?.allowDownload));
  const canDownload = isOffered && permission.isAllowed;

  // The order matters: a mail that offers nothing gets no handler at all, spam gets one that only
  // warns, and the permission is checked last, when the operation is called. Spam therefore warns
  // even where downloading is denied.
  function offer<Args extends unknown[]>(operation: (...args: Args) => unknown) {
    if (!isOffered) return undefined;
    if (isSpam(mail)) return () => void message.warning(t('mail.attachment.spam.prompt'));
    return (...args: Args) => (canDownload ? operation(...args) : undefined);
  }

  /** The host saves a file instead that could be a program. */
  async function openInLocalApplication(attachment: AttachmentEntry) {
    const fileName = toPlainFileName(attachment.fileName);
    // The cleaned name goes into the URL as well as into the host's call, so both speak of the
    // same file.
    const uri = await getUrl({ ...attachment, fileName });
    if (!uri) return;
    const opened = await downloadFileToTempAndOpen?.({ accountId, uri, fileName });
    if (opened?.isErr()) {
      const { code, reason } = opened.value;
      // Only failures of mail encryption have a text of their own. For other codes `message` stays
      // undefined and the general key is what `showError` has to go by.
      const cryptoFailure = mailCryptoFailureTexts[code];
      const text = cryptoFailure && t(cryptoFailure.key);
      showError({ code, reason, message: text }, 'mail.attachment.preview.failed');
    }
  }

  async function packageAndDownload() {
    // Taken before packaging starts, which may last a while, so that the download still belongs to
    // the click.
    const downloadPackage = startDownload();
    const key = packagingToastKey;
    // A duration of 0 keeps the notice open until it is replaced or destroyed, so each way out
    // below must do one of the two.
    void message.loading({ content: t('attachments.packaging'), key, duration: 0 });
    const result = await mailSDK.packageAndDownloadAttachments({
      mailId,
      attachmentsIdList: attachList.map(({ attachmentId }) => attachmentId),
      mailSubject: subject,
    });
    if (result.isErr()) {
      const text = t('attachments.packageAndDownload.failed');
      return void message.error({
        key,
        content: <ErrorMessage code={result.value.code} message={text} t={t} />,
      });
    }
    const close = () => message.destroy(key);
    // The warning replaces the progress notice by its key; without large attachments the notice
    // has to be closed by hand. The download follows in both cases.
    if (bigAttachList.length > 0) {
      // The service packs only what lies in the mail itself.
      const names = bigAttachList.map(({ fileName }) => fileName).join(', ');
      const text = t('attachments.packageAndDownload.large', { names });
      const content = <MessageContentWithAction content={text} onClose={close} />;
      void message.warning({ key, content, duration: 0 });
    } else close();
    downloadPackage(accountId, result.value.downloadUrl, getPackageFileName(subject));
  }

  function copy(attachment: AttachmentEntry) {
    const result = copyReadAttachment(document, { accountId, apiOrigin }, attachment);
    if (result.isErr()) void message.error(t('common.copy.clipboard.error'));
    else void message.success(t('mail.attachment.copied'));
  }

  // Counts ordinary attachments only: one of them beside two large ones makes no package.
  const canPackage =
    attachList.length >= 2 && !confidentialityForSave?.confidentialMode && !endToEndEncrypted;
  // `openInLocalApplication` also depends on the host, and is undefined where the host can't open
  // files.
  return {
    canDownload,
    deniedTooltip: permission.deniedTooltip,
    downloadAttachment: offer(download),
    downloadBigAttachment: offer(downloadBig),
    openInLocalApplication: downloadFileToTempAndOpen && offer(openInLocalApplication),
    packageAndDownloadAttachments: canPackage ? offer(packageAndDownload) : undefined,
    // Pasted into a plain mail, an encrypted file would leave its protection unnoticed.
    copyAttachment: endToEndEncrypted ? undefined : offer(copy),
  };
}
