import { getBackupTitle, type MailBackup } from 'corvane-core-sdk';
import { observable } from 'corvane-utils';
import type { CoreSDK } from '#web/hooks/index.ts';
import { closeSavedEventTab, restoreLocalEventTab } from '#web/modules/calendar/index.ts';
import {
  closeSavedDraftTabs,
  closeSentMailTab,
  popupTabs,
  restoreLocalDraftTab,
} from '#web/modules/compose/index.ts';
import type { TabHandle } from '#web/service/tabs/index.ts';

export interface ReopenedWork {
  subject: string;
  savedTime: number;
  tab: Pick<TabHandle, 'key' | 'focus'>;
}

/** What was being written last and has come back behind the tab that is shown, until it is seen. */
export const latestReopenedWork = observable<ReopenedWork | undefined>(undefined);

/**
 * Opens what an account's user was writing when the application ended, behind the tab that is shown.
 * Tabs are restored by themselves, but the last seconds before a crash aren't. Mails of popup windows
 * return as tabs, of which their user has to hear.
 */
export async function reopenUnsavedWork(sdk: CoreSDK): Promise<void> {
  const { getDraftStorage, getEventBackupStorage } = sdk.deps;
  const [mails, events] = await Promise.all([
    getDraftStorage().then((storage) => storage.list()),
    getEventBackupStorage().then((storage) => storage.list()),
  ]);
  function note(tab: ReopenedWork['tab'] | undefined, subject: string, savedTime: number) {
    if (tab) offerLatest({ tab, subject, savedTime });
  }
  async function reopenMail(item: MailBackup) {
    const tab = restoreLocalDraftTab(sdk, item);
    if (await closeSentMailTab(sdk, item)) return;
    note(tab, item.sendMailData.subject, item.savedTime);
  }

  if (mails.isErr()) console.error('Failed to look for unsaved mails.', mails.value);
  else {
    const open = mails.value.filter(({ isClosed }) => !isClosed);
    // What was typed while a mail opened again belongs to that one.
    const leading = open.map(
      (item) => mails.value.find(({ id }) => id === item.continuedBackupId) ?? item,
    );
    // Nothing else waits until the service has told whether a mail has left.
    for (const item of new Set(leading)) void reopenMail(item);
    await closeSavedDraftTabs(sdk.accountId, mails.value);
  }
  if (events.isErr()) console.error('Failed to look for unsaved events.', events.value);
  else {
    await Promise.all(
      events.value.map(async (item) => {
        if (await closeSavedEventTab(sdk, item)) return;
        note(restoreLocalEventTab(sdk, item), getBackupTitle(item), item.savedTime);
      }),
    );
  }

  // On a slow connection, nothing else waits for their subjects.
  const backups = mails.isOk() ? mails.value : [];
  for (const { tab, draftMailId, localDraftId } of popupTabs.findRestored(sdk)) {
    const backup = backups.find(({ id }) => id === localDraftId);
    if (backup) {
      const { sendMailData, savedTime } = backup;
      offerLatest({ tab, subject: sendMailData.subject, savedTime });
    } else {
      const draft = await sdk.deps.getMailDetailAsync({ mailId: draftMailId });
      if (draft.isOk()) offerLatest({ tab, subject: draft.value.subject ?? '', savedTime: 0 });
    }
  }
}

function offerLatest(work: ReopenedWork): void {
  const earlier = latestReopenedWork.getValue();
  if (!earlier || work.savedTime >= earlier.savedTime) latestReopenedWork.setValue(work);
}
