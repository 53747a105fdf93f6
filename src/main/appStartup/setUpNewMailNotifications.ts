import { createNewMailNotificationController } from '../service/notifications/createNewMailNotificationController.ts';
import { isFolderMuted } from '../service/notifications/isFolderMuted.ts';
import type { Services } from './services.ts';

/** Announces new mail on the desktop; a click opens the mail in the main window. */
export function setUpNewMailNotifications({
  host,
  events,
  accounts,
  mainWindow,
  appFragment,
  appStatus,
  t,
}: Services): void {
  const controllers = new Map<string, ReturnType<typeof createNewMailNotificationController>>();

  events.on('newMail', async ({ accountId, mail }) => {
    const instance = await accounts.getInstance(accountId);
    if (!instance?.isOk() || instance.value.lifecycleSignal.aborted) return;
    const { lifecycleSignal } = instance.value;
    const { userProfile } = instance.value.getRuntimeStartupData();
    if (isFolderMuted(userProfile, mail.folderId)) return;
    // Mail ids are unique within an account only.
    const controller = controllers.get(accountId) ?? createNewMailNotificationController(host, t);
    controllers.set(accountId, controller);
    controller.show({
      ...mail,
      async onNotificationClick() {
        if (lifecycleSignal.aborted) return;
        await Promise.all([mainWindow.show(), appStatus.homepageLoaded()]);
        // The home page may be that of another user by now.
        if (lifecycleSignal.aborted) return;
        appFragment.send('showMailDetail', { mailId: mail.mailId, accountId });
      },
    });
    await mainWindow.showNewMailOverlayIcon();
  });
}
