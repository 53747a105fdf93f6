import type { EventBackup, MailBackup } from 'corvane-core-sdk';
import { createIndexedDbBackupStorage } from './createIndexedDbBackupStorage.ts';
import { repairLegacyDraftItem, withLegacyAttachmentUriRepair } from './legacyDraftRepair.ts';
import { protectEncryptedDrafts, protectEvents } from './protectBackups.ts';

export const openDraftStorage = (accountId: string, email: string) =>
  withLegacyAttachmentUriRepair(
    protectEncryptedDrafts(accountId, createIndexedDbBackupStorage<MailBackup>('drafts', email)),
    (item) => repairLegacyDraftItem(accountId, item),
  );

export function openEventStorage(accountId: string, email: string, canEncryptMail: boolean) {
  const storage = createIndexedDbBackupStorage<EventBackup>('events', email);
  return canEncryptMail ? protectEvents(accountId, storage) : storage;
}
