import { succeeded, useApp, useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { UserTrackingId } from '#web/service/tracking/index.ts';
import { isDraft } from './actionTarget.ts';
import { createHostAction } from './createHostAction.ts';
import type { MailCommandInput, MenuAction, TargetCommandInput } from './menuAction.ts';
import { useRecordClick } from './useRecordClick.ts';

export type ReplyInput = MailCommandInput & { useQuickReply?: boolean };

function useReply({ mailId, trait, useQuickReply }: ReplyInput, replyAll: boolean): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  const recordClick = useRecordClick();
  const title = t(replyAll ? 'misctext.replyall' : 'misctext.reply');
  if (!mailId || isDraft(trait)) return { title };
  return {
    title,
    action: async () => {
      recordClick(replyAll ? UserTrackingId.ReplyAll : UserTrackingId.Reply, mailId);
      if (useQuickReply && mail.quickReply) return mail.quickReply({ mailId, replyAll });
      mail.replyMail({ mailId, replyAll, withAttachments: false });
      return succeeded;
    },
  };
}

export const useReplyAction = (input: ReplyInput) => useReply(input, false);

export const useReplyAllAction = (input: ReplyInput) => useReply(input, true);

export function useReplyAllWithAttachmentsAction({ mailId, trait }: MailCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  return createHostAction(
    t('misctext.replyall.attach'),
    !!mailId &&
      !isDraft(trait) &&
      (() => mail.replyMail({ mailId, replyAll: true, withAttachments: true })),
  );
}

export function useForwardAction({ mailId, trait }: MailCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  const { e2eeMail } = useFeatureSet();
  const recordClick = useRecordClick();
  const title = t('misctext.forward');
  if (!mailId || isDraft(trait) || (trait.isE2eEncryptedMail && !e2eeMail?.allowForward)) {
    return { title };
  }
  return createHostAction(title, () => {
    recordClick(UserTrackingId.Forward, mailId);
    mail.forwardMail(mailId);
  });
}

export function useForwardAsAttachmentAction({ target, trait }: TargetCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  const { e2eeMail } = useFeatureSet();
  const applies =
    target.ids.length > 0 &&
    !isDraft(trait) &&
    !trait.confidentialMailForbidOperation &&
    (!trait.isE2eEncryptedMail || e2eeMail?.allowForwardAsAttachment);
  return createHostAction(
    t('misctext.forward.attach'),
    applies && (() => mail.forwardMailAsAttachment(target)),
  );
}

export function useSendAllAction({ mailId, trait }: MailCommandInput): MenuAction {
  const { t } = useTranslation();
  const { mail } = useApp();
  return createHostAction(
    t('misctext.sendall'),
    !!mailId && !isDraft(trait) && (() => mail.sendAll(mailId)),
  );
}

export function useSendAgainAction({ mailId, trait }: MailCommandInput): MenuAction {
  const { t } = useTranslation();
  const { sendAgain } = useApp().mail;
  return createHostAction(
    t('misctext.sendagain'),
    sendAgain && !!mailId && trait.isSelfSend && (() => sendAgain(mailId)),
  );
}
