/*
 * Builds the text of a new mail notification, hands it to the host and remembers it under its mail
 * id until it is clicked, closed or found not to have appeared.
 */
import type { TFunction } from 'i18next';
import type { DesktopHost, HostNotification } from '../../host/index.ts';
import { getAppName } from '../../utils/translation.ts';

export interface NewMailNotification {
  mailId: string;
  subject: string;
  from: { name: string };
  /** How many further mails the notification stands for. */
  otherCount?: number;
  /** Whose mailbox it has reached, where there are several. */
  accountName?: string;
  onNotificationClick?: () => void;
}

/** Shows a desktop notification for new mail, and closes it again by mail id. */
export function createNewMailNotificationController(
  host: Pick<DesktopHost, 'showNotification'>,
  t: TFunction,
) {
  // Holds promises, so that close() also works on a notification the host is still opening.
  const shown = new Map<string, Promise<HostNotification | undefined>>();

  return {
    show({
      mailId,
      subject,
      from,
      otherCount = 0,
      accountName,
      onNotificationClick,
    }: NewMailNotification): void {
      const subjectPart = subject || t('misctext.subject.none');
      const mail = from.name
        ? t('desktop.newMail.summary', { sender: from.name, subject: subjectPart })
        : subjectPart;
      const others = otherCount > 0 && t('desktop.newMail.others', { count: otherCount });
      const forget = () => void shown.delete(mailId);
      let isClicked = false;
      // Empty parts are left out, and the rest get a line each, such as "Bo: Tides" above "and 2
      // more new mails".
      const notification = host.showNotification({
        title: getAppName(t),
        body: [mail, others, accountName].filter(Boolean).join('\n'),
        onClose: forget,
        onClick() {
          // The host may report several clicks, but the callback runs for the first alone.
          if (!isClicked) onNotificationClick?.();
          isClicked = true;
          forget();
        },
      });
      shown.set(mailId, notification);
      // Without a notification from the host there is nothing to close later.
      void notification.then((visible) => visible ?? forget());
    },

    close({ mailId }: { mailId: string }): void {
      void shown.get(mailId)?.then((notification) => notification?.close());
      shown.delete(mailId);
    },
  };
}
