import { useEffect, useMemo } from 'react';
import { useApp, useCoreSDK, useFeatureSet, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

type NotificationRequest = { title: string; body: string; onClick?: () => void; tag?: string };

/** `showNotification` is absent when notifications are off or the host has none. */
export function useDesktopNotificationPower() {
  const { notification } = useUserAgent();
  const durationSecond = useFeatureSet().desktopNotificationDurationSecond ?? 0;
  const showNotification = useMemo(() => {
    if (!notification || !(durationSecond > 0)) return undefined;
    return async (request: NotificationRequest) => {
      const { permission } = notification;
      const decision =
        permission === 'prompt' ? await notification.requestPermission() : permission;
      if (decision === 'granted') notification.showNotification({ ...request, durationSecond });
    };
  }, [notification, durationSecond]);
  return { showNotification };
}

/** Announces new mail from the page. On the desktop, the main process does that instead. */
export function useMailArriveDesktopNotification(): void {
  const { t } = useTranslation();
  const { eventBus } = useCoreSDK();
  const { showMailDetail } = useApp().mail;
  const { showNotification } = useDesktopNotificationPower();

  useEffect(() => {
    if (!showNotification) return;
    return eventBus.on('MailIncrementUpdate', ({ newMailNotifyData: mail }) => {
      const mailId = mail?.mailId;
      if (!mailId) return;
      const subject = mail.subject || t('misctext.subject.none');
      const summary = mail.clientExtraInfo?.summary || t('misctext.summary.none');
      void showNotification({
        title: mail.from?.displayName || t('desktopNotification.newMail'),
        body: `${subject}\n${summary}`,
        tag: `mail-${mailId}`,
        onClick: () => showMailDetail({ type: 'mail', mailId }),
      });
    });
  }, [eventBus, showMailDetail, showNotification, t]);
}
