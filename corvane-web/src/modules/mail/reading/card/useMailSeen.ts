import type { MailDetail } from 'corvane-core-sdk';
import { MailItemType, SendReceiptMode } from 'corvane-interface';
import { useContext, useEffect, useEffectEvent, useRef } from 'react';
import { useCoreSDK, useIsTabShown, useShowError, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isOpenedEmlFile } from '../../commands/index.ts';
import { ReadTimingContext } from '../../shared/readTiming.ts';
import { isSentByMe, isSpam } from '../mailFacts.ts';
import { useIsVisible } from '../useIsVisible.ts';
import type { MailReadAudit } from '../useMailReadAudit.ts';

/**
 * How long a mail is on screen before it counts as read. Mail that flashes by under a held arrow key
 * doesn't.
 */
const readAfterMs = 250;

/** Calls back once per mail, when the anchor given to the returned setter has been seen. */
function useOnceSeen(mailId: string | undefined, isEnabled: boolean, onSeen: () => void) {
  // A hidden tab keeps its layout, so its anchors count as visible by themselves.
  const canBeSeen = useIsTabShown() && isEnabled;
  const [isVisible, setAnchor] = useIsVisible({ isEnabled: canBeSeen, dwellMs: readAfterMs });
  const handled = useRef<string>(undefined);
  const notify = useEffectEvent(onSeen);
  useEffect(() => {
    if (handled.current !== mailId) handled.current = undefined;
    if (!canBeSeen || !isVisible || handled.current === mailId) return;
    handled.current = mailId;
    notify();
  }, [canBeSeen, isVisible, mailId]);
  return setAnchor;
}

/** Only the first sight after the user has opened the mail counts, so that they can mark it as unread. */
export function useMarkReadWhenSeen(mail: MailDetail | undefined, readAudit: MailReadAudit) {
  const { mailSDK } = useCoreSDK();
  const { isResumed } = useContext(ReadTimingContext);
  return useOnceSeen(mail?.mailId, Boolean(mail) && readAudit.enabled && !isResumed, () => {
    if (!mail) return;
    readAudit.recordRead(mail.mailId);
    if (mail.read || isOpenedEmlFile(mail)) return;
    const { mailId: id, folderId, tagList } = mail;
    const items = [{ id, read: false, folderId, tagList }];
    // After a failure the mail visibly stays unread, which says enough.
    void mailSDK.updateReadStatus({ type: MailItemType.mail, items, isRead: true });
  });
}

/**
 * Whether the sender wants to know that the mail was read, and whether the user decides on that. The
 * senders of spam never learn that somebody reads it.
 */
export function useReceiptRequest(mail: MailDetail | undefined) {
  const mode = useUserSetting('sendReceiptMode');
  const isRequested = Boolean(
    mail?.receipt && !isSentByMe(mail) && !isOpenedEmlFile(mail) && !isSpam(mail),
  );
  const isDecided = mode === SendReceiptMode.Always || mode === SendReceiptMode.Never;
  return { isRequested, isQuestion: isRequested && !isDecided, mode };
}

/** Returns the function that sends the receipt or declines to. */
export function useResolveReadReceiptChoice() {
  const { t } = useTranslation();
  const { mailSDK, globalConfigSDK } = useCoreSDK();
  const showError = useShowError();

  return async (
    { mailId, from, messageId = '', subject, timestamp }: MailDetail,
    { doSend, isForAllMail }: { doSend: boolean; isForAllMail?: boolean },
  ) => {
    const request = { mailId, from, messageId, timestamp };
    const result = doSend
      ? await mailSDK.sendReadReceipt({
          ...request,
          subject: subject || t('misctext.subject.none'),
        })
      : await mailSDK.ignoreReadReceipt({ mailId });
    // Not before, as a decided user's receipts are sent by themselves: this one would go twice.
    if (isForAllMail && result.isOk()) {
      const sendReceiptMode = doSend ? SendReceiptMode.Always : SendReceiptMode.Never;
      const saved = await globalConfigSDK.updateUserSettingAsync({ sendReceiptMode });
      if (saved.isErr()) showError(saved.value, 'mail.receipt.remember.failed');
    }
    return result;
  };
}

/** Only for a user who has decided on all receipts; others choose in the mail. */
export function useRequestReceiptAfterRead(mail: MailDetail | undefined) {
  const { isRequested, isQuestion, mode } = useReceiptRequest(mail);
  const resolveChoice = useResolveReadReceiptChoice();
  const setObserver = useOnceSeen(mail?.mailId, isRequested && !isQuestion, () => {
    if (mail) void resolveChoice(mail, { doSend: mode === SendReceiptMode.Always });
  });
  return { setObserver };
}
