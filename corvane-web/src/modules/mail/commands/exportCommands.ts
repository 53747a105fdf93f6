import type { PrintedText } from '#common/bridge/printMail.ts';
import {
  failed,
  succeeded,
  useAccessPolicyPermissions,
  useApp,
  useCoreSDK,
  useDownloadShareMenuAction,
  useFeatureSet,
  useLateDownload,
  useLateOpening,
  useShowError,
  useUserAgent,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getMailFileName } from '../reading/attachments/fileNames.ts';
import { useConfirmEncryptedPrint } from '../shared/useConfirmEncryptedPrint.ts';
import { createHostAction } from './createHostAction.ts';
import type { MailCommandInput, MailTrait, MenuAction } from './menuAction.ts';

/** `charset` is the one that the user chose for reading the mail. */
type MailWithCharset = { mailId?: string; charset?: string };

export function useMailDownload({
  mailId,
  mailSubject,
  trait,
}: MailCommandInput & { mailSubject?: string }): MenuAction {
  const { t } = useTranslation();
  const { accountId, mailSDK } = useCoreSDK();
  const startDownload = useLateDownload();
  const { e2eeMail, disableDownloadMail } = useFeatureSet();
  const showError = useShowError();
  const { confirm } = useUserAgent();

  async function download(id: string) {
    if (trait.isE2eEncryptedMail) {
      const { isConfirmed } = await confirm({
        title: t('mail.save.encrypted.title'),
        content: t('mail.save.encrypted.content'),
        okText: t('misctext.save'),
      });
      if (!isConfirmed) return failed;
    }
    const downloadWhenAwaited = startDownload();
    const fileName = getMailFileName(mailSubject ?? t('misctext.subject.none'));
    const result = await mailSDK.getMailDownloadUrl({
      mailId: id,
      fileName,
      contentDisposition: 'attachment',
    });
    if (result.isErr()) {
      showError({ code: result.value.code, reason: result.value.reason }, 'mail.download.fail');
      return failed;
    }
    downloadWhenAwaited(accountId, result.value.url, fileName);
    return succeeded;
  }

  const isRestricted =
    disableDownloadMail ||
    trait.confidentialMailForbidOperation ||
    (trait.isE2eEncryptedMail && !e2eeMail?.allowDownload);
  return useDownloadShareMenuAction<MenuAction>({
    title: t('misctext.mail.download'),
    action: mailId && !isRestricted ? () => download(mailId) : undefined,
  });
}

export function useMailPrintAction({
  mailId,
  charset,
  trait,
  openedText,
}: MailWithCharset & { trait: MailTrait; openedText?: PrintedText }): MenuAction {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const { printMail } = useApp().mail;
  const { mailPrint } = useAccessPolicyPermissions();
  const { getMailBodyWatermark, watermarkConfig } = useFeatureSet();
  const confirmEncryptedPrint = useConfirmEncryptedPrint();
  const startOpening = useLateOpening();
  const title = t('misctext.mail.print');

  const isForbidden = trait.confidentialMailForbidOperation;
  if (!printMail || !mailId || isForbidden || mailPrint === 'loading') return { title };
  if (mailPrint === 'denied') return { title, disabledTooltip: t('iam.operation.denied.tooltip') };
  return {
    title,
    action: async () => {
      if (trait.isE2eEncryptedMail && !(await confirmEncryptedPrint())) return failed;
      // The policy may have changed meanwhile.
      if (globalConfigSDK.getAccessPolicyRM().value.mailPrint !== 'allowed') return failed;
      const openWhenAwaited = startOpening();
      const mark = await getMailBodyWatermark?.();
      const { density, rotation } = watermarkConfig ?? {};
      const { text, imageUrl } = mark ?? {};
      const hasMark = mark && mark.type !== 'none';
      const watermark = hasMark ? { text, imageUrl, density, rotation } : undefined;
      const open = () => void printMail({ mailId, charset, watermark, openedText });
      openWhenAwaited({ name: title, id: mailId, open });
      return succeeded;
    },
  };
}

export function useMailViewSourceAction({ mailId, charset }: MailWithCharset): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  const { disableViewMailSource } = useFeatureSet();
  return useDownloadShareMenuAction(
    createHostAction(
      t('misctext.mail.source'),
      !!mailId && !disableViewMailSource && (() => mail.viewMailSource({ mailId, charset })),
    ),
  );
}
