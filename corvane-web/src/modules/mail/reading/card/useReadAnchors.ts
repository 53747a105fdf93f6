import type { IUserProfile, MailDetail } from 'corvane-core-sdk';
import { MailItemType, SendReceiptMode } from 'corvane-interface';
import { useEffect, useEffectEvent, useRef } from 'react';
import { useCoreSDK, useIsTabShown, useShowError, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { isOpenedEmlFile } from '../../commands/index.ts';
import { useConfirmWithOption } from '../../commands/useConfirmWithOption.tsx';
import { isSentByMe } from '../mailFacts.ts';
import { useIsVisible } from '../useIsVisible.ts';
import type { MailReadAudit } from '../useMailReadAudit.ts';

/** Mail that flashes by under a held arrow key hasn't been read. */
const dwellMs = 250;

/** Calls back once per mail, when the anchor given to the returned setter has been seen. */
function useOnceSeen(mailId: string | undefined, isEnabled: boolean, onSeen: () => void) {
  // A hidden tab keeps its layout, so its anchors count as visible by themselves.
  const canBeSeen = useIsTabShown() && isEnabled;
  const [isVisible, setAnchor] = useIsVisible({ isEnabled: canBeSeen, dwellMs });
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

/** Only the first sight counts, so that the user can mark the open mail as unread. */
export function useMarkReadWhenSeen(mail: MailDetail | undefined, readAudit: MailReadAudit) {
  const { mailSDK } = useCoreSDK();
  return useOnceSeen(mail?.mailId, Boolean(mail) && readAudit.enabled, () => {
    if (!mail) return;
    readAudit.recordRead(mail.mailId);
    if (mail.read || isOpenedEmlFile(mail)) return;
    const { mailId: id, folderId, tagList } = mail;
    const items = [{ id, read: false, folderId, tagList }];
    // After a failure the mail visibly stays unread, which says enough.
    void mailSDK.updateReadStatus({ type: MailItemType.mail, items, isRead: true });
  });
}

/** Its function resolves to undefined when the user closes the question without an answer. */
export function useResolveReadReceiptChoice() {
  const { t } = useTranslation();
  const { globalConfigSDK } = useCoreSDK();
  const mode = useUserSetting('sendReceiptMode');
  const confirm = useConfirmWithOption();
  const showError = useShowError();

  return async ({ from, subject }: { from: IUserProfile; subject: string }) => {
    if (mode === SendReceiptMode.Always) return { doSend: true };
    if (mode === SendReceiptMode.Never) return { doSend: false };
    const { isConfirmed, isDismissed, isOptionTicked } = await confirm({
      title: t('mail.receipt.title'),
      content: t('mail.receipt.prompt', { sender: from.displayName || from.displayEmail, subject }),
      optionLabel: t('mail.receipt.remember'),
      okText: t('mail.receipt.send'),
      cancelText: t('mail.receipt.decline'),
    });
    if (isDismissed) return undefined;
    if (isOptionTicked) {
      const sendReceiptMode = isConfirmed ? SendReceiptMode.Always : SendReceiptMode.Never;
      void globalConfigSDK.updateUserSettingAsync({ sendReceiptMode }).then((saved) => {
        if (saved.isErr()) showError(saved.value, 'mail.receipt.remember.failed');
      });
    }
    return { doSend: isConfirmed };
  };
}

export function useRequestReceiptAfterRead(mail: MailDetail | undefined) {
  const { t } = useTranslation();
  const { mailSDK } = useCoreSDK();
  const resolveChoice = useResolveReadReceiptChoice();

  async function respond({ mailId, from, messageId = '', timestamp, ...rest }: MailDetail) {
    const subject = rest.subject || t('misctext.subject.none');
    const choice = await resolveChoice({ from, subject });
    if (!choice) return;
    if (choice.doSend)
      await mailSDK.sendReadReceipt({ mailId, from, messageId, subject, timestamp });
    else await mailSDK.ignoreReadReceipt({ mailId });
  }

  const isRequested = Boolean(mail?.receipt && !isSentByMe(mail) && !isOpenedEmlFile(mail));
  return { setObserver: useOnceSeen(mail?.mailId, isRequested, () => mail && void respond(mail)) };
}
