import type { CoreApiMail } from 'corvane-incremental-sync';
import { LRUCache } from 'lru-cache';
import { getStableId } from '../mailConversion/mailFields.ts';
import { type MailRepository, storageMailToCoreApiMail } from '../storage/mailDb/index.ts';

export type MovedMails = ReturnType<typeof createMovedMails>;

/** A mail gets a new id with every move. This finds it by the old one, which a page may still show. */
export function createMovedMails(repository: Pick<MailRepository, 'findBySessionId'>) {
  const removed = new LRUCache<string, { sessionId: string; stableId: string }>({ max: 10_000 });
  const unreported = new LRUCache<string, true>({ max: 10_000 });
  return {
    noteRemoval(mail: CoreApiMail): void {
      unreported.set(mail.itemId, true);
      removed.set(mail.itemId, { sessionId: mail.sessionId, stableId: getStableId(mail) });
    },
    /** The ids that have gone since the last call. */
    takeRemovedIds(): string[] {
      const itemIds = [...unreported.keys()];
      unreported.clear();
      return itemIds;
    },
    /** The id under which the mail is cached now. */
    findNewId(itemId: string): string | undefined {
      const mail = removed.get(itemId);
      if (!mail) return undefined;
      return repository
        .findBySessionId(mail.sessionId)
        .find((row) => getStableId(storageMailToCoreApiMail(row)) === mail.stableId)?.itemId;
    },
  };
}
