/*
 * Listens for new mail, drops it if the account is not running or the folder is muted, and
 * otherwise shows a notification followed by an overlay icon on the main window. The account's
 * lifecycle signal ties it together: it selects the controller, limits how long notifications stay
 * and stops late clicks from opening mail.
 */
import type { DesktopHost } from '../host/index.ts';
import { createNewMailNotificationController } from '../service/notifications/createNewMailNotificationController.ts';
import { isFolderMuted } from '../service/notifications/isFolderMuted.ts';
import { showUntil } from '../service/notifications/showUntil.ts';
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
  type Controller = ReturnType<typeof createNewMailNotificationController>;
  /** Mail ids are unique within an account only. */
  const controllers = new WeakMap<AbortSignal, Controller>();

  events.on('newMail', async ({ accountId, mail }) => {
    const instance = await accounts.getInstance(accountId);
    // Covers an account with no instance, one that failed to start and one that has already ended.
    // None of them gets a notification or an overlay icon.
    if (!instance?.isOk() || instance.value.lifecycleSignal.aborted) return;
    const { lifecycleSignal } = instance.value;
    const { userProfile } = instance.value.getRuntimeStartupData();
    if (isFolderMuted(userProfile, mail.folderId)) return;
    const showNotification: DesktopHost['showNotification'] = (options) =>
      showUntil(lifecycleSignal, host, options);
    // Later mail under the same signal reuses the controller. The map holds its keys weakly, so an
    // entry doesn't keep an ended signal in memory.
    const controller =
      controllers.get(lifecycleSignal) ??
      createNewMailNotificationController({ showNotification }, t);
    controllers.set(lifecycleSignal, controller);
    // The account is named only if more than one is listed, as with a single account its name
    // tells the user nothing.
    controller.show({
      ...mail,
      accountName: accounts.listAccountInfos().length > 1 ? accountId : undefined,
      async onNotificationClick() {
        // The message needs a loaded home page to receive it, so both steps have to finish before
        // it is sent.
        await Promise.all([mainWindow.show(), appStatus.homepageLoaded()]);
        // The home page may be that of another user by now.
        if (lifecycleSignal.aborted) return;
        appFragment.send('showMailDetail', { mailId: mail.mailId, accountId });
      },
    });
    // Reached only after the checks above, so mail in a muted folder leaves the icon unchanged.
    await mainWindow.showNewMailOverlayIcon();
  });
}
