import type { PstMailDetail } from 'corvane-core-sdk/pst';
import { GlobalErrCode } from 'corvane-err-utils';
import { getReactiveValueUntil } from 'corvane-utils';
import type { MailActionMessage } from '#common/bridge/app.ts';
import { useApp, useCoreSDK, useLateOpening, useShowError } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { LogType, UserTrackingId } from '#web/service/tracking/index.ts';
import type { PstMailReference } from './usePSTMailDetail.ts';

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
  return { ...mail, sentDateTime };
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
  const showError = useShowError();
  const startOpening = useLateOpening({ staysInPage: true });
  const title = t(titleKey);

  async function action() {
    logSDK.record({ logKey: UserTrackingId[event].Click, logType: LogType.Click, c1: mailId });
    const openWhenAwaited = startOpening();
    const model = pstMailSDK.getMailDetailRM({ mailId });
    const loaded = await getReactiveValueUntil(model, ({ isLoading }) => !isLoading);
    const detail = loaded.isOk() ? loaded.value.detail : undefined;
    if (detail) {
      const mail = convertPSTMailMessageToMailActionMessage(detail);
      openWhenAwaited({ name: title, open: () => void openCompose?.(mail) });
    } else {
      const code = GlobalErrCode.MAIL_GET_MAIL_DETAIL_UNKNOWN_ERROR;
      showError({ code, reason: 'The imported mail did not load' }, 'pst.mail.detail.fetch.failed');
    }
    return { isSuccess: Boolean(detail) };
  }
  return { title, action: openCompose && action };
}

export const usePSTMailReplyAction = (mail: PstMailReference) => useComposeAction('reply', mail);

export const usePSTMailReplyAllAction = (mail: PstMailReference) =>
  useComposeAction('replyAll', mail);

export const usePSTMailForwardAction = (mail: PstMailReference) =>
  useComposeAction('forward', mail);
