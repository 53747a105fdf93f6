import { useEffect, useEffectEvent } from 'react';
import { type MailInterface, useApp, useCoreSDK } from '#web/hooks/index.ts';
import { openCalendarTab, useCalendarReminderDelay } from '#web/modules/calendar/index.ts';
import { toComposeDefaults } from '#web/modules/compose/index.ts';
import { openMailDetailTab } from '#web/modules/mail/index.ts';
import { norvo } from '../norvo.ts';

/** Opens what the main process requests: mails, replies, forwards, new mails and reminders. */
export function useHostEvents(): void {
  const { mail } = useApp();
  const defaultAccountId = useCoreSDK().accountId;

  const openInFront = useEffectEvent((open: (mail: MailInterface) => unknown) => {
    // First, as it may take long to open, and the user may be back in another program by then.
    void norvo.currentWindow.focus();
    void norvo.currentWindow.show();
    void open(mail);
  });

  const snoozeReminder = useEffectEvent(useCalendarReminderDelay());

  useEffect(() => {
    const { app, notification } = norvo;
    const subscriptions = [
      app.on('showMailDetail', (_event, { mailId, accountId = defaultAccountId }) =>
        openInFront(() => openMailDetailTab({ type: 'mail', mailId, accountId })),
      ),
      app.on('replyMail', (_event, message) =>
        openInFront((mail) => mail.replyMailWithMailData?.(message)),
      ),
      app.on('replyAllMail', (_event, message) =>
        openInFront((mail) => mail.replyAllMailWithMailData?.(message)),
      ),
      app.on('forwardMail', (_event, message) =>
        openInFront((mail) => mail.forwardMailWithMailData?.(message)),
      ),
      app.on('composeMail', (_event, newMail) =>
        openInFront((mail) => mail.startCompose?.(toComposeDefaults(newMail))),
      ),
      notification.on('calendarNotificationBodyClicked', (_event, event) =>
        openInFront(() => openCalendarTab(event)),
      ),
      notification.on('calendarDelayClicked', (_event, event) => snoozeReminder(event)),
    ];
    // Requests that have been waiting arrive right after this call, so it comes last.
    void norvo.homepageLoad.ready();
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      void norvo.homepageLoad.stopped();
    };
  }, [defaultAccountId]);
}
