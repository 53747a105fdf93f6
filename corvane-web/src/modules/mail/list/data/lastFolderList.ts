import type { MailListQueryParams } from 'corvane-core-sdk';
import { MailItemNameShowMode } from 'corvane-interface';
import { getUtcOffsetMinutes } from 'corvane-utils';
import { getItem, setItem } from 'corvane-utils/dom';
import * as z from 'zod/mini';
import type { CoreSDK } from '#web/hooks/index.ts';

export const scrollPageSize = 80;

const folderListSchema = z.object({
  folderId: z.string(),
  showsSessions: z.boolean(),
  nameShowMode: z.enum(MailItemNameShowMode),
});

const getStorageKey = (accountId: string) => `webmail-last-folder-list:${accountId.toLowerCase()}`;

/**
 * Keeps which list is shown for the next start. Anything but an endless list of a whole folder is
 * not requested ahead.
 */
export function storeLastFolderList(
  accountId: string,
  { folderId, ...filters }: MailListQueryParams,
  options: { isEndless: boolean; showsSessions: boolean; nameShowMode: MailItemNameShowMode },
): void {
  // A search leaves the mail tab as it was.
  if (!folderId) return;
  const { isEndless, ...list } = options;
  const isWhole = Object.values(filters).every((value) => value === undefined);
  setItem(getStorageKey(accountId), isEndless && isWhole ? { folderId, ...list } : null);
}

/** A service that takes longer gets a window that is there before its rows. */
const preloadTimeoutMs = 200;

/**
 * Requests the folders and the list that the window showed last, which the SDK keeps for the view.
 * Resolves when both are there, because one render with all rows is much faster than one without
 * them and another.
 */
export async function preloadFirstList({
  accountId,
  mailSDK,
  globalConfigSDK,
}: CoreSDK): Promise<void> {
  const loading: Promise<unknown>[] = [mailSDK.getNavigationRM().initialDataPromise];
  const stored = getItem(getStorageKey(accountId));
  const list = folderListSchema.safeParse(stored.isOk() && stored.value).data;
  if (list) {
    const query = { folderId: list.folderId };
    const model = list.showsSessions
      ? mailSDK.getSessionListRMV2(query, scrollPageSize)
      : mailSDK.getMailListRMV2(query, scrollPageSize, list.nameShowMode);
    loading.push(
      new Promise<void>((resolve) => {
        const unsubscribe = model.onUpdate(({ isLoadingMore }) => {
          if (isLoadingMore) return;
          unsubscribe();
          resolve();
        });
      }),
    );
  }
  const timeout = new Promise((resolve) => setTimeout(resolve, preloadTimeoutMs));
  // The browser takes long to prepare its first time zone. The requests have left by then, and the
  // page has nothing else to do.
  const { timeZoneIdV2 } = globalConfigSDK.getUserSettingRM().value.userSetting;
  if (timeZoneIdV2) setTimeout(() => getUtcOffsetMinutes(Date.now(), timeZoneIdV2));
  await Promise.race([Promise.all(loading), timeout]);
}
