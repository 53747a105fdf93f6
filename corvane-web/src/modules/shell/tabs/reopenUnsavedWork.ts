import type { CoreSDK } from '#web/hooks/index.ts';
import { restoreLocalEventTab } from '#web/modules/calendar/index.ts';
import { closeSavedDraftTabs, restoreLocalDraftTab } from '#web/modules/compose/index.ts';

/**
 * Opens what an account's user was writing when the application ended, behind the tab that is shown.
 * Tabs are restored by themselves, but popup windows and the last seconds before a crash aren't.
 */
export async function reopenUnsavedWork(sdk: CoreSDK): Promise<void> {
  const { getDraftStorage, getEventBackupStorage } = sdk.deps;
  const [mails, events] = await Promise.all([
    getDraftStorage().then((storage) => storage.list()),
    getEventBackupStorage().then((storage) => storage.list()),
  ]);
  if (mails.isErr()) console.error('Failed to look for unsaved mails.', mails.value);
  else {
    for (const item of mails.value) if (!item.isClosed) restoreLocalDraftTab(sdk, item);
    await closeSavedDraftTabs(sdk.accountId, mails.value);
  }
  if (events.isErr()) console.error('Failed to look for unsaved events.', events.value);
  else for (const item of events.value) restoreLocalEventTab(sdk, item);
}
