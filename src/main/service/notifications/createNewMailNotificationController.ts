import type { TFunction } from 'i18next';
import type { DesktopHost, HostNotification } from '../../host/index.ts';
import { getAppName } from '../../utils/translation.ts';

export interface NewMailNotification {
  mailId: string;
  subject: string;
  from: { name: string };
  onNotificationClick?: () => void;
}

/** Shows one desktop notification per new mail, and closes it again by mail id. */
export function createNewMailNotificationController(
  host: Pick<DesktopHost, 'showNotification'>,
  t: TFunction,
) {
  const shown = new Map<string, Promise<HostNotification | undefined>>();

  return {
    show({ mailId, subject, from, onNotificationClick }: NewMailNotification): void {
      const subjectPart = subject || t('misctext.subject.none');
      const forget = () => void shown.delete(mailId);
      let isClicked = false;
      const notification = host.showNotification({
        title: getAppName(t),
        body: from.name ? `${from.name}: ${subjectPart}` : subjectPart,
        onClose: forget,
        onClick() {
          if (!isClicked) onNotificationClick?.();
          isClicked = true;
          forget();
        },
      });
      shown.set(mailId, notification);
      void notification.then((visible) => visible ?? forget());
    },

    close({ mailId }: { mailId: string }): void {
      void shown.get(mailId)?.then((notification) => notification?.close());
      shown.delete(mailId);
    },
  };
}
