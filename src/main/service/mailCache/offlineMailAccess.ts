import { setImmediate as nextTurn } from 'node:timers/promises';
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import { type MailPosition, storageMailToCoreApiMail } from '../storage/mailDb/index.ts';
import { mailListReadError, mailReadError, mailSaveError } from './databaseErrors.ts';
import { compensationMailBodyFromServer, isMailFetchNetworkFailure } from './fetchMailDetail.ts';
import type { MailReader, MailReaderDependencies } from './mailReader.ts';
import { hasProtectedBody } from './protectedMail.ts';

const scanBatchSize = 100;
/** A batch of bodies ends early when they are long, or when the service is slow. */
const bodyBatch = { size: 50, characters: 100_000, ms: 250 };

/** A folder's cached mail from the newest down to `cutoffAt`. */
export interface CacheTarget {
  folderId: string;
  cutoffAt: number;
  /** Continues below this mail: pass the last step's `nextItemId`. */
  afterItemId?: string;
  /** Leaves out mail that has failed lately, or that is known to be complete. */
  isSkipped(mail: MailPosition): boolean;
}

export interface CacheStepError extends BasicError {
  /** The service refused this mail; the ones after it may still be fetched. */
  failedItemId?: string;
}

/** The steps with which the offline cache walks through a folder. Protected mail is skipped. */
export function createOfflineMailAccess(dependencies: MailReaderDependencies, reader: MailReader) {
  const { storage, repository, movedMails, lifecycleSignal, onMailWritten } = dependencies;
  let unsaved = startBatch();

  /** Fetched bodies that are still to be saved, and the mail after which the next is looked for. */
  function startBatch(afterItemId?: string) {
    return { afterItemId, mails: [] as CoreApiMail[], startedAt: performance.now() };
  }

  function isBatchComplete(mails: CoreApiMail[]): boolean {
    const lengths = mails.map(
      ({ bodyHTML = '', bodyPlain = '' }) => bodyHTML.length + bodyPlain.length,
    );
    return (
      mails.length >= bodyBatch.size ||
      lengths.reduce((sum, length) => sum + length, 0) >= bodyBatch.characters ||
      performance.now() >= unsaved.startedAt + bodyBatch.ms
    );
  }

  async function findNext(
    { folderId, cutoffAt, afterItemId, isSkipped }: CacheTarget,
    wanted: { hasBody: boolean; matches(mail: CoreApiMail): boolean },
  ): Promise<EitherResult<CoreApiMail | undefined>> {
    let before: MailPosition | undefined;
    function scanBatch(limit: number): { mail?: CoreApiMail; isAtEnd?: boolean } {
      before ??= afterItemId === undefined ? undefined : repository.findHead(afterItemId);
      const positions = repository.scan(folderId, { before, since: cutoffAt, limit });
      for (const position of positions) {
        before = position;
        const isCandidate = Boolean(position.hasBody) === wanted.hasBody && !isSkipped(position);
        const row = isCandidate ? repository.findHead(position.itemId) : undefined;
        const mail = row && storageMailToCoreApiMail(row);
        if (mail && !hasProtectedBody(mail) && wanted.matches(mail)) return { mail };
      }
      return { isAtEnd: positions.length < limit };
    }

    // While the cache fills, the very next mail is nearly always the one.
    for (let limit = 1; !lifecycleSignal.aborted; limit = scanBatchSize) {
      const scanned = storage.attempt(() => scanBatch(limit), mailListReadError(folderId));
      if (scanned.isErr()) return scanned;
      if (scanned.value.mail || scanned.value.isAtEnd) return ok(scanned.value.mail);
      await nextTurn();
    }
    return ok(undefined);
  }

  return {
    /**
     * Fetches the next missing body. Without `nextItemId`, none was left. Neighbouring mails share pages
     * of the database, so bodies are saved a few at a time, at the latest by the step that finds no more.
     */
    async cacheNextMailBody(
      target: CacheTarget,
    ): Promise<EitherResult<{ nextItemId?: string }, CacheStepError>> {
      await storage.checkpointIfDue();
      // What an abandoned walk has left behind may be out of date.
      if (unsaved.afterItemId !== target.afterItemId) unsaved = startBatch(target.afterItemId);
      const next = await findNext(target, { hasBody: false, matches: () => true });
      if (next.isErr()) return next;
      const nextItemId = next.value?.itemId;
      const fetched = next.value
        ? await compensationMailBodyFromServer(dependencies, next.value, lifecycleSignal)
        : ok();
      if (lifecycleSignal.aborted) return fetched.applyOnOk(() => ({ nextItemId }));

      const mails =
        fetched.isOk() && fetched.value ? [...unsaved.mails, fetched.value] : unsaved.mails;
      const isComplete = !next.value || fetched.isErr() || isBatchComplete(mails);
      // After a failure, the same step fetches the last mail again and saves them all.
      const saved = isComplete ? reader.saveBodies(mails) : ok();
      if (saved.isErr()) return saved;
      unsaved = isComplete
        ? startBatch(nextItemId)
        : { ...unsaved, afterItemId: nextItemId, mails };
      if (fetched.isOk()) return ok({ nextItemId });
      const isOffline = isMailFetchNetworkFailure(fetched.value);
      return isOffline ? fetched : err({ ...fetched.value, failedItemId: nextItemId });
    },

    /** The next mail whose cached body shows inline resources. The record comes without the body. */
    findNextMailForInlineResources: (target: CacheTarget) =>
      findNext(target, { hasBody: true, matches: (mail) => mail.resourceList !== undefined }),

    checkpointIfDue: storage.checkpointIfDue,

    /** The id under which a mail that has gone from its folder is cached now. */
    findNewId: (itemId: string) =>
      storage.attempt(() => movedMails.findNewId(itemId), mailReadError),

    /** Also finds a mail that has moved since. */
    findStoredRow: (itemId: string) =>
      storage.attempt(
        () =>
          repository.findHead(itemId) ?? repository.findHead(movedMails.findNewId(itemId) ?? ''),
        mailReadError,
      ),

    /** Looks at the next `limit` mails after a position (0 at first), and returns those with a body. */
    scanStoredBodies: (position: number, limit: number) =>
      storage.attempt(() => {
        const scanned = repository.scanAll(position, limit);
        const withBody = scanned.filter(({ hasBody }) => hasBody);
        const rows = withBody.flatMap(({ itemId }) => repository.findHead(itemId) ?? []);
        return { rows, nextPosition: scanned[limit - 1]?.position };
      }, mailReadError),

    /** Gives pages of the file back to the disk, and returns how many are left to give. */
    freePages: (count: number) =>
      storage.attempt(
        () => {
          if (count > 0) repository.freePages(count);
          return repository.countFreePages();
        },
        mailSaveError('freePages', ''),
      ),

    /** Frees a body. The row stays, because the folder's cursor promises that it is loaded. */
    dropMailBody(itemId: string): EitherResult<undefined> {
      const dropped = storage.attempt(
        () => void repository.update(itemId, { bodyHTML: null, bodyPlain: null }),
        mailSaveError('dropMailBody', itemId),
      );
      if (dropped.isOk()) onMailWritten();
      return dropped;
    },
  };
}
