import { LRUCache } from 'lru-cache';
import { getStableId } from '../mailConversion/mailFields.ts';
import { type MailRepository, storageMailToCoreApiMail } from '../storage/mailDb/index.ts';

export type MovedMails = ReturnType<typeof createMovedMails>;

/**
 * A mail gets a new id with every move. This finds it by the old one, which a page may still show,
 * or a mail in progress that quotes its pictures, also after a restart.
 */
export function createMovedMails(
  repository: Pick<MailRepository, 'findBySessionId' | 'findRemoved'>,
) {
  const unreported = new LRUCache<string, true>({ max: 10_000 });
  return {
    noteRemoval(itemId: string): void {
      unreported.set(itemId, true);
    },
    /** The ids that have gone since the last call. */
    takeRemovedIds(): string[] {
      const itemIds = [...unreported.keys()];
      unreported.clear();
      return itemIds;
    },
    /** The id under which the mail is cached now. */
    findNewId(itemId: string): string | undefined {
      const mail = repository.findRemoved(itemId);
      if (!mail) return undefined;
      return repository
        .findBySessionId(mail.sessionId)
        .find((row) => getStableId(storageMailToCoreApiMail(row)) === mail.stableId)?.itemId;
    },
  };
}
