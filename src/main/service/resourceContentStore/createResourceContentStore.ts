/*
 * Stores resource content as files and keeps a manifest of which reference uses which content. A
 * put stages the source stream and then commits it to the manifest; a lookup checks the manifest
 * row against the file before it opens a stream. Operations that change the store run one after
 * another in a single queue, while lookups run outside it. Creating the store makes its
 * directories first and gives an error value if that fails.
 */
import { createReadStream } from 'node:fs';
import type { Readable } from 'node:stream';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { createSerialQueue } from 'corvane-utils';
import { makeDirectory } from '../../utils/fileOperations/index.ts';
import type { ManifestRepository } from '../storage/mailDb/index.ts';
import { clearStorage, type Maintained, reconcileStorage } from './maintenance.ts';
import { type StageRequest, type StoreError, stage, stagingStreamError } from './stage.ts';
import { createStorePaths, getContentPath, isValidContentHash, statContent } from './storeFiles.ts';
import {
  type Committed,
  createStoreManifest,
  type ResourceVersion,
  type StoreManifest,
} from './storeManifest.ts';

/** The caller must consume or destroy the stream. */
export type Lookup = { status: 'miss' } | { status: 'ready'; stream: Readable };

/** Files named by the digest of their content, so that equal content is stored once. */
export interface ResourceContentStore
  extends Pick<StoreManifest, 'pages' | 'removeStoredReference' | 'hasReferences'> {
  /**
   * Content that is absent or outdated is a miss, not an error; an error means that the manifest
   * or the file could not be examined.
   */
  lookup(resource: ResourceVersion): Promise<EitherResult<Lookup>>;
  /**
   * Takes over the source stream from the moment of the call, even while the put waits in the
   * queue.
   */
  put(
    request: StageRequest & { resource: ResourceVersion },
  ): Promise<EitherResult<Committed, StoreError>>;
  /** Replaces the beginning of references, as when the mail that they name has got a new id. */
  moveReferences(start: string, newStart: string): Promise<EitherResult<undefined>>;
  reconcile(): Promise<Maintained>;
  clear(): Promise<Maintained>;
}

export async function createResourceContentStore({
  accountRootPath,
  manifestRepository,
}: {
  accountRootPath: string;
  manifestRepository: ManifestRepository;
}): Promise<EitherResult<ResourceContentStore>> {
  const paths = createStorePaths(accountRootPath);
  for (const directory of [paths.partial, paths.content]) {
    const made = await makeDirectory(directory, true, 0o700);
    if (made.isErr()) return made;
  }
  const manifest = createStoreManifest(paths, manifestRepository);
  // Keeps changes from overlapping. Reconciling empties the staging directory, for instance, which
  // would break a put that is halfway through.
  const runMutation = createSerialQueue();
  const miss = ok<Lookup>({ status: 'miss' });

  return ok<ResourceContentStore>({
    pages: manifest.pages,
    hasReferences: manifest.hasReferences,
    moveReferences: (start, newStart) =>
      runMutation(async () => manifest.moveReferences(start, newStart)),
    reconcile: () => runMutation(() => reconcileStorage(paths, manifest)),
    clear: () => runMutation(() => clearStorage(paths, manifest)),
    removeStoredReference: (referenceId, canRemove) =>
      runMutation(() => manifest.removeStoredReference(referenceId, canRemove)),

    // Each step must pass before a stream is opened: a row with the same fingerprint and format, a
    // valid hash, and a file of the recorded size. A row that says 10 bytes beside a file of 8 is
    // a miss.
    async lookup({ referenceId, sourceFingerprint, contentFormat }) {
      const found = manifest.find(referenceId, 'manifest lookup');
      if (found.isErr()) return found;
      const row = found.value;
      const isCurrent =
        row?.sourceFingerprint === sourceFingerprint && row.contentFormat === contentFormat;
      // The hash becomes part of a file path below, so its form is checked before it is used.
      if (!isCurrent || !isValidContentHash(row.contentHash)) return miss;
      const file = await statContent(paths, row.contentHash);
      if (file.isErr()) return file;
      if (file.value.status !== 'ready' || file.value.size !== row.byteSize) return miss;
      const stream = createReadStream(getContentPath(paths, row.contentHash));
      // The file may be removed before anybody listens; a later reader still sees the failure.
      return ok({ status: 'ready', stream: stream.on('error', () => undefined) });
    },

    put({ resource, ...request }) {
      const { source, signal } = request;
      // Keeps the first error of the source. The listener is attached before queueing, since a
      // stream that fails with no listener would throw an uncaught exception.
      let sourceError: unknown;
      const release = () => void source.destroy();
      source.on('error', (error) => {
        sourceError ??= error;
      });
      // A signal that is already aborted does not fire its event again, so the source is released
      // here directly.
      if (signal.aborted) release();
      signal.addEventListener('abort', release);

      return runMutation(async () => {
        // The source may have failed or been aborted while earlier changes ran; then nothing is
        // staged. An abort destroys the source without an error, so the signal's reason stands in
        // for it.
        if (sourceError || signal.aborted)
          return err(stagingStreamError(sourceError ?? signal.reason));
        const staged = await stage(paths, request);
        if (staged.isErr()) return staged;
        const committed = await manifest.commitStagedContent(resource, staged.value);
        // Another reference may use equal content, so after a failed commit the file goes only if
        // no row needs it.
        if (committed.isErr()) await manifest.removeContentIfUnreferenced(staged.value.contentHash);
        return committed;
      }).finally(() => signal.removeEventListener('abort', release));
    },
  });
}
