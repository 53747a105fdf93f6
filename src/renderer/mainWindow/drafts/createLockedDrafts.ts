import type { Backup, BackupStorage } from 'corvane-core-sdk';
import { observable, VersionMutex } from 'corvane-utils';
import type { DesktopAccountInfo, LockedDrafts } from '#web/hooks/index.ts';
import { deleteBackups } from './createIndexedDbBackupStorage.ts';
import { findMainEmail } from './mainEmails.ts';
import { openDraftStorage, openEventStorage } from './openBackupStorages.ts';

/**
 * Lists what accounts that can't be used at the moment have on this computer. `isInUse` tells
 * whether an account's editors may still be open.
 */
export function createLockedDrafts(isInUse: (accountId: string) => boolean) {
  const value = observable<readonly LockedDrafts[]>([]);
  const opened = new Map<string, Pick<LockedDrafts, 'mailStorage' | 'eventStorage'>>();
  const version = new VersionMutex();
  let accounts: readonly DesktopAccountInfo[] = [];

  function openStorages({ accountId }: DesktopAccountInfo) {
    const email = findMainEmail(accountId);
    const storages = opened.get(accountId) ?? {
      mailStorage: openDraftStorage(accountId, email),
      eventStorage: openEventStorage(accountId, email, true),
    };
    opened.set(accountId, storages);
    return storages;
  }

  async function list<Item extends Backup>(storage: BackupStorage<Item>): Promise<Item[]> {
    const items = await storage.list();
    if (items.isOk()) return items.value;
    console.error('Failed to list the drafts of an account', items.value);
    return [];
  }

  async function read(account: DesktopAccountInfo): Promise<LockedDrafts> {
    const storages = openStorages(account);
    const [mails, events] = await Promise.all([
      list(storages.mailStorage),
      list(storages.eventStorage),
    ]);
    return { account, mails, events, ...storages };
  }

  async function readLocked(account: DesktopAccountInfo): Promise<LockedDrafts> {
    const { mails, events, ...others } = await read(account);
    const isLocked = ({ awaitsSave }: Backup) => !awaitsSave || !isInUse(account.accountId);
    return { ...others, mails: mails.filter(isLocked), events: events.filter(isLocked) };
  }

  async function reload(): Promise<void> {
    const ticket = version.update();
    const lists = await Promise.all(accounts.map(readLocked));
    if (ticket.isExpired()) return;
    value.setValue(lists.filter(({ mails, events }) => mails.length + events.length > 0));
  }

  return {
    value,
    reload,
    /** All that any account has only on this computer, also in its open editors. */
    read,
    /** Deletes all of that, for an account that is being removed. */
    deleteOf(accountId: string): Promise<void> {
      opened.delete(accountId);
      return deleteBackups(findMainEmail(accountId));
    },
    follow(lockedAccounts: readonly DesktopAccountInfo[]): void {
      accounts = lockedAccounts;
      void reload();
    },
  };
}
