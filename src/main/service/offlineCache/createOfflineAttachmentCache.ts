/*
 * Stores and serves copies of attachment content for one store. Both kinds of import check that
 * the cache is still alive and the content unprotected, ask the policy about the size, and then go
 * through importIfMissing, which looks the resource up before it fetches and puts anything. Work
 * is registered in a shared set while it runs. Clearing and disposal abort the shared lifetime
 * signal first and then wait for that set, so after either one lookups miss and imports are
 * skipped.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import type { CoreApiMail } from 'corvane-incremental-sync';
import type { MeasuredContent } from '../../utils/createContentMeter.ts';
import type { GetMailAttachmentContentStream } from '../attachment/index.ts';
import { attachmentCryptoKeyHeader } from '../mailCache/index.ts';
import type {
  Committed,
  Lookup,
  Maintained,
  ResourceContentStore,
  StoreError,
} from '../resourceContentStore/index.ts';
import { evaluatePolicy, type OfflineAttachmentCachePolicy } from './attachmentCachePolicy.ts';
import {
  type AttachmentMetadata,
  getReferenceStart,
  toResourceVersion,
} from './attachmentVersion.ts';
import { isConfidentialPlaintext, isOfflineInlineMailProtected } from './cacheRange.ts';

const responseHeaderTimeoutMs = 15_000;

/** These concern one picture, so the others of its mail are still worth fetching. */
const toleratedCodes = new Set<string>([
  'http:404',
  'http:410',
  GlobalErrCode.DESKTOP_RESOURCE_CONTENT_STAGED_CONTENT_INVALID,
]);

/** So many mails are looked up in one turn of the event loop. */
const sliceSize = 100;
const longestSearch = 10;

type Imported = EitherResult<{ status: 'skipped' | 'committed' } & Committed, StoreError>;

const skipped: Imported = ok({ status: 'skipped' });
const miss = ok<Lookup>({ status: 'miss' });

/**
 * The presence of a key header is enough, whatever its value.
 */
const isProtectedPlaintext = ({ mail, attachment }: AttachmentMetadata) =>
  attachment.extHeaders?.[attachmentCryptoKeyHeader] !== undefined ||
  isConfidentialPlaintext(mail.extendHeaders);

export type OfflineAttachmentCache = ReturnType<typeof createOfflineAttachmentCache>;

/** Copies of attachments and inline images. Protected content is neither stored nor served. */
export function createOfflineAttachmentCache({
  policy,
  store,
  importTimeoutMs = 120_000,
}: {
  policy: OfflineAttachmentCachePolicy;
  store: Pick<
    ResourceContentStore,
    'lookup' | 'put' | 'clear' | 'hasReferences' | 'moveReferences'
  >;
  importTimeoutMs?: number;
}) {
  const lifetime = new AbortController();
  const operations = new Set<Promise<unknown>>();
  /** Mails with stored files that have gone from their folder, and how often they were looked for. */
  const missingMails = new Map<string, number>();
  let clearing: Promise<Maintained> | undefined;

  // Registers work that clear and dispose must wait for. The entry goes away whether the operation
  // succeeds or fails.
  function track<T>(operation: Promise<T>): Promise<T> {
    operations.add(operation);
    return operation.finally(() => operations.delete(operation));
  }

  const isUsable = (metadata: AttachmentMetadata) =>
    !lifetime.signal.aborted && !isProtectedPlaintext(metadata);

  async function open(metadata: AttachmentMetadata): Promise<EitherResult<Lookup>> {
    if (!isUsable(metadata)) return miss;
    const found = await store.lookup(toResourceVersion(metadata));
    // The cache may have ended while the lookup ran. The caller is then told of a miss and never
    // sees the stream, so it has to be destroyed here.
    if (!lifetime.signal.aborted || found.isErr() || found.value.status === 'miss') return found;
    found.value.stream.destroy();
    return miss;
  }

  async function importIfMissing(
    metadata: AttachmentMetadata,
    expected: { expectedByteSize: number; expectedContentHash?: string },
    getSource: (signal: AbortSignal) => Promise<EitherResult<Readable>>,
  ): Promise<Imported> {
    const found = await open(metadata);
    if (found.isErr()) return found;
    if (found.value.status === 'ready') {
      // The lookup served only to learn that a copy exists, so nobody will read this stream.
      found.value.stream.destroy();
      return skipped;
    }
    // One time limit covers both getting the source and storing it. The combined signal fires on
    // that limit or on the end of the cache, whichever comes first.
    const timeout = new AbortController();
    const timer = setTimeout(() => timeout.abort(), importTimeoutMs);
    const signal = AbortSignal.any([lifetime.signal, timeout.signal]);
    try {
      const source = await getSource(signal);
      if (source.isErr()) return source;
      const resource = toResourceVersion(metadata);
      const put = await store.put({ resource, source: source.value, signal, ...expected });
      return put.isErr() ? put : ok({ ...put.value, status: 'committed' });
    } finally {
      clearTimeout(timer);
    }
  }

  async function cacheFile({
    metadata,
    filePath,
    contentHash,
    byteSize,
  }: MeasuredContent & { metadata: AttachmentMetadata; filePath: string }): Promise<Imported> {
    if (!isUsable(metadata)) return skipped;
    // Both the size in the metadata and the measured size must be below the limit. With a limit of
    // 1000, a file announced as 900 but measured as 1200 is skipped.
    const isWanted = evaluatePolicy(policy, metadata, [metadata.attachment.size, byteSize]);
    if (isWanted.isErr()) return isWanted;
    if (!isWanted.value) return skipped;
    // Resolves to undefined for a regular file. A failed stat gives its exception and a directory
    // gives a text, and both become the cause of the same read error.
    const cause = await stat(filePath).then(
      (file) => (file.isFile() ? undefined : 'completed attachment is not a file'),
      (exception: unknown) => exception,
    );
    if (cause) {
      const reason = 'read completed attachment file failed';
      return err({ code: GlobalErrCode.IO_READ_FILE_ERROR, reason, cause });
    }
    const expected = { expectedByteSize: byteSize, expectedContentHash: contentHash };
    // The file is opened only after the lookup has missed, so a skipped import leaves no read
    // stream behind.
    return importIfMissing(metadata, expected, async () => ok(createReadStream(filePath)));
  }

  async function cacheInlineResource(
    metadata: AttachmentMetadata,
    getStream: GetMailAttachmentContentStream,
  ): Promise<Imported> {
    const { mail, attachment } = metadata;
    // Stricter than cacheFile: drafts, timed mail and the other kinds that background work must
    // leave alone are skipped here as well.
    if (!isUsable(metadata) || isOfflineInlineMailProtected(mail)) return skipped;
    const isWanted = evaluatePolicy(policy, metadata, [attachment.size]);
    if (isWanted.isErr()) return isWanted;
    if (!isWanted.value) return skipped;
    // No content hash is known before the download, so only the size is passed on as an
    // expectation.
    return importIfMissing(metadata, { expectedByteSize: attachment.size }, (signal) =>
      getStream(mail, attachment, { signal, responseHeaderTimeoutMs }),
    );
  }

  async function followMail(
    itemId: string,
    findNewId: (itemId: string) => EitherResult<string | undefined>,
  ): Promise<EitherResult<unknown>> {
    const newId = findNewId(itemId);
    if (newId.isErr()) return newId;
    // Counts this search as well. An id that is not found stays in the map after searches 1 to 9
    // and is dropped after the 10th.
    const searches = (missingMails.get(itemId) ?? 0) + 1;
    // The other folder of a move may be synchronised later. A mail that stays away was deleted.
    if (newId.value || searches === longestSearch) missingMails.delete(itemId);
    else missingMails.set(itemId, searches);
    if (!newId.value) return ok();
    return store.moveReferences(getReferenceStart(itemId), getReferenceStart(newId.value));
  }

  return {
    /** Lets the files of mails that have moved follow them to their new ids. */
    async followMoves(
      removedIds: readonly string[],
      findNewId: (itemId: string) => EitherResult<string | undefined>,
    ): Promise<EitherResult<unknown>> {
      for (const [index, itemId] of removedIds.entries()) {
        // Gives other work a turn before items 0, 100, 200 and so on, as a long list would
        // otherwise hold up the event loop.
        if (index % sliceSize === 0) await nextTurn();
        const isStored = store.hasReferences(getReferenceStart(itemId));
        if (isStored.isErr()) return isStored;
        // A mail that is reported again starts over with a full number of searches.
        if (isStored.value) missingMails.set(itemId, 0);
      }
      // Also covers ids left from earlier calls, so a call with no removed ids still searches for
      // those. The keys are copied because followMail changes the map.
      for (const [index, itemId] of [...missingMails.keys()].entries()) {
        if (index % sliceSize === 0) await nextTurn();
        if (lifetime.signal.aborted) break;
        const followed = await track(followMail(itemId, findNewId));
        if (followed.isErr()) return followed;
      }
      return ok();
    },

    // Settings that cannot be read count as a no, since the value is then an error and not true.
    canCache(metadata: AttachmentMetadata): boolean {
      if (!isUsable(metadata)) return false;
      return evaluatePolicy(policy, metadata, [metadata.attachment.size]).value === true;
    },

    /** Serves what is stored, even if the settings would no longer store it. */
    open: (metadata: AttachmentMetadata) => track(open(metadata)),

    cacheFile: (file: Parameters<typeof cacheFile>[0]) => track(cacheFile(file)),

    // Fetches one resource at a time. A tolerated failure is collected and the next resource is
    // tried, while another error ends the mail and carries the failures collected so far.
    async cacheMailInlineResources(
      mail: CoreApiMail,
      getStream: GetMailAttachmentContentStream,
    ): Promise<
      EitherResult<{ failures: BasicError[] }, BasicError & { resourceFailures: BasicError[] }>
    > {
      const failures: BasicError[] = [];
      for (const attachment of mail.resourceList ?? []) {
        if (lifetime.signal.aborted) break;
        const metadata = { mail, attachment, resourceKind: 'inline-resource' } as const;
        const stored = await track(cacheInlineResource(metadata, getStream));
        if (stored.isErr() && toleratedCodes.has(stored.value.code) && !stored.value.cleanupError) {
          failures.push(stored.value);
          continue;
        }
        // A committed copy can still report a failed clean-up, which ends the mail just as an
        // error does.
        const failure = stored.isErr() ? stored.value : stored.value.cleanupFailure;
        if (failure) return err({ ...failure, resourceFailures: failures });
      }
      return ok({ failures });
    },

    /** Deletes everything and ends the cache for good. */
    clear(): Promise<Maintained> {
      // This check must come before the one for an aborted lifetime: clear aborts it itself, and a
      // second call would otherwise get the error meant for a disposed cache.
      if (clearing) return clearing;
      if (lifetime.signal.aborted) {
        const code = GlobalErrCode.DESKTOP_RESOURCE_CONTENT_MANIFEST_DELETE_FAILED;
        const reason = 'offline attachment cache cannot be cleared after disposal';
        return Promise.resolve(err({ code, reason }));
      }
      lifetime.abort();
      // The store is emptied only after running imports have settled, so that none of them can add
      // a file afterwards.
      clearing = Promise.allSettled(operations).then(() => store.clear());
      return clearing;
    },

    async dispose(): Promise<void> {
      lifetime.abort();
      // Waits for a clear in progress too. If there is none, the undefined entry settles at once.
      await Promise.allSettled([...operations, clearing]);
    },
  };
}
