/*
 * Provides the reply, reply-all and forward actions for a mail in an imported mailbox. The three
 * exported hooks differ only in the entry of `variants` they choose, and share `useComposeAction`.
 * Its action loads the mail's detail, reads the attachments if it forwards, asks about files that
 * are missing, and then hands plain mail data to the app's compose function. A mail that does not
 * load leads to an error message and no tab.
 */
import type { PSTMailSDK, PstAttachment, PstMailDetail } from 'corvane-core-sdk/pst';
import { GlobalErrCode } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';
import type { MailActionAttachment, MailActionMessage } from '#common/bridge/app.ts';
import {
  useApp,
  useCoreSDK,
  useLateOpening,
  useShowError,
  useUserAgent,
  useWhileBusy,
} from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, UserTrackingId } from '#web/service/tracking/index.ts';
import { toPlainFileName } from '../reading/attachments/fileNames.ts';
import type { PstMailReference } from './usePSTMailDetail.ts';

/**
 * `opener` names a function of the app's mail interface and `event` a key of `UserTrackingId`.
 * Both are used as lookup keys, so the literal types from `as const` are needed.
 */
const variants = {
  reply: { titleKey: 'misctext.reply', opener: 'replyMailWithMailData', event: 'Reply' },
  replyAll: {
    titleKey: 'misctext.replyall',
    opener: 'replyAllMailWithMailData',
    event: 'ReplyAll',
  },
  forward: { titleKey: 'misctext.forward', opener: 'forwardMailWithMailData', event: 'Forward' },
} as const;

/** Inline images stay in the body as references, and are embedded when the mail is sent. */
function convertPSTMailMessageToMailActionMessage({
  attachments: _attachments,
  folderId: _folderId,
  sentDateTime = '',
  ...mail
}: PstMailDetail): MailActionMessage {
  // The attachments are left out because the caller adds the files it has read. An absent sent
  // date becomes an empty string.
  return { ...mail, sentDateTime };
}

/** Lists as missing what the import couldn't read, and links to files that the mailbox doesn't hold. */
async function readFiles(pstMailSDK: PSTMailSDK, attachments: readonly PstAttachment[]) {
  const files: MailActionAttachment[] = [];
  const missing: string[] = [];
  for (const attachment of attachments) {
    const { kind, fileName } = attachment;
    // Only binary attachments have content to read. They are read one after another, so both lists
    // keep the order of the mail.
    const content = kind === 'binary' ? await pstMailSDK.getAttachment(attachment.uri) : undefined;
    if (content?.isOk()) files.push({ name: toPlainFileName(fileName), data: content.value });
    else missing.push(fileName);
  }
  return { files, missing };
}

/** Opens a compose tab of the current account, since an imported mailbox can't send. */
function useComposeAction(
  variant: keyof typeof variants,
  { mailId, pstMailSDK }: PstMailReference,
) {
  const { titleKey, opener, event } = variants[variant];
  const { t } = useTranslation();
  const { logSDK } = useCoreSDK();
  const openCompose = useApp().mail[opener];
  const { confirm } = useUserAgent();
  const whileBusy = useWhileBusy();
  const showError = useShowError();
  const startOpening = useLateOpening({ staysInPage: true });
  const title = t(titleKey);

  async function confirmMissing(fileNames: readonly string[]): Promise<boolean> {
    // Nothing missing means nothing to ask, which is also the case for each reply.
    if (fileNames.length === 0) return true;
    const title = t('mail.merge.continue.upload.attachment.title');
    const content = fileNames.join(', ');
    return (await confirm({ title, content, okText: t('common.continue') })).isConfirmed;
  }

  async function action() {
    logSDK.record({ logKey: UserTrackingId[event].Click, logType: LogType.Click, c1: mailId });
    // Called at the click, before anything is awaited. The function it returns receives the tab to
    // open once the files are read.
    const openWhenAwaited = startOpening();
    const model = pstMailSDK.getMailDetailRM({ mailId });
    const loaded = await getReactiveValueUntil(model, ({ isLoading }) => !isLoading);
    const detail = loaded.isOk() ? loaded.value.detail : undefined;
    if (detail) {
      const mail = convertPSTMailMessageToMailActionMessage(detail);
      // Replies carry no files, so they get an empty list and read nothing.
      const attached = variant === 'forward' ? detail.attachments : [];
      const { files, missing } = await whileBusy(title, readFiles(pstMailSDK, attached));
      const open = async () => {
        // With `plan.txt` read and `damaged.txt` failed, the user is asked about `damaged.txt`,
        // and `plan.txt` is attached after consent. Declining opens nothing.
        if (await confirmMissing(missing)) openCompose?.({ ...mail, attachments: files });
      };
      openWhenAwaited({ name: title, id: mailId, open: () => void open() });
    } else {
      const code = GlobalErrCode.MAIL_GET_MAIL_DETAIL_UNKNOWN_ERROR;
      showError({ code, reason: 'The imported mail did not load' }, 'pst.mail.detail.fetch.failed');
    }
    // Tells whether the mail loaded. It stays true when the user declines to go on without the
    // missing files.
    return { isSuccess: Boolean(detail) };
  }
  // Without a compose function in the app there is no action either, only the title.
  return { title, action: openCompose && action };
}

export const usePSTMailReplyAction = (mail: PstMailReference) => useComposeAction('reply', mail);

export const usePSTMailReplyAllAction = (mail: PstMailReference) =>
  useComposeAction('replyAll', mail);

export const usePSTMailForwardAction = (mail: PstMailReference) =>
  useComposeAction('forward', mail);
