/*
 * Keeps the manifest rows and the content files in step. A row is changed first, and a file is
 * deleted only after a query has shown that no row names its hash any more, so an interruption
 * between the two leaves a superfluous file rather than a row without one. Repository calls go
 * through attempt and come back as results. A file that can't be deleted doesn't fail the change
 * of its row, but is passed along as cleanupFailure.
 */
import { setImmediate as nextTurn } from 'node:timers/promises';
import { type BasicError, type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { MeasuredContent } from '../../utils/createContentMeter.ts';
import type { ManifestRepository, ResourceContentManifest } from '../storage/mailDb/index.ts';
import {
  getContentPath,
  isValidContentHash,
  removeFileIfExists,
  type StorePaths,
} from './storeFiles.ts';

/**
 * The row without its hash and size, which come from measuring the staged content.
 */
export type ResourceVersion = Omit<ResourceContentManifest, keyof MeasuredContent>;

/** The change has been made, even if a file that it made superfluous is still there. */
export interface Committed {
  cleanupFailure?: BasicError;
}

/**
 * Decides on the row that is about to be deleted: false keeps it, and an error ends the removal
 * with that error.
 */
export type CanRemove = (row: ResourceContentManifest) => EitherResult<boolean>;

const pageSize = 200;

const failing = (code: GlobalErrCode, step: string) => () => ({
  code,
  reason: `Resource content ${step} failed`,
});
const queryError = (step: string) =>
  failing(GlobalErrCode.DESKTOP_RESOURCE_CONTENT_MANIFEST_QUERY_FAILED, step);
const saveError = failing(
  GlobalErrCode.DESKTOP_RESOURCE_CONTENT_MANIFEST_SAVE_FAILED,
  'manifest save',
);
const deleteError = (step: string) =>
  failing(GlobalErrCode.DESKTOP_RESOURCE_CONTENT_MANIFEST_DELETE_FAILED, step);

export type StoreManifest = ReturnType<typeof createStoreManifest>;

/** Changes the manifest, and deletes content once its last reference has gone. */
export function createStoreManifest(paths: StorePaths, repository: ManifestRepository) {
  const { attempt } = repository;

  // Gives undefined both when the file has gone and when another row still uses it. It must run
  // after the row has changed, or the outgoing row would itself count as a reference.
  async function removeContentIfUnreferenced(contentHash: string): Promise<BasicError | undefined> {
    const isReferenced = attempt(
      () => repository.isReferenced(contentHash),
      queryError('manifest reference query'),
    );
    // Without an answer the file stays, since a row may still need it.
    if (isReferenced.isErr()) return isReferenced.value;
    if (isReferenced.value) return undefined;
    if (!isValidContentHash(contentHash)) {
      const code = GlobalErrCode.DESKTOP_RESOURCE_CONTENT_MANIFEST_INVALID;
      return { code, reason: 'Resource content hash is invalid during cleanup' };
    }
    // The value of a successful removal is undefined and that of a failed one is the error, which
    // is just what this function returns.
    return (await removeFileIfExists(getContentPath(paths, contentHash))).value;
  }

  const find = (referenceId: string, step: string) =>
    attempt(() => repository.find(referenceId), queryError(step));

  return {
    find,
    removeContentIfUnreferenced,
    clear: () => attempt(repository.clear, deleteError('manifest clear')),

    hasReferences: (start: string) =>
      attempt(() => repository.hasBeginning(start), queryError('manifest reference query')),

    moveReferences: (start: string, newStart: string) =>
      attempt(() => repository.replaceBeginning(start, newStart), saveError),

    /** Reads all rows, a page per turn of the event loop. Ends after a failure. */
    async *pages(): AsyncGenerator<EitherResult<ResourceContentManifest[]>> {
      // Relies on listAfter returning rows in the order of their referenceId. Only a full page has
      // a row at index 199, whose ID starts the next page, so a shorter page ends the loop. 450
      // rows come as 200, 200 and 50; exactly 400 rows are followed by an empty third page.
      for (let after: string | undefined = ''; after !== undefined; await nextTurn()) {
        const from: string = after;
        const page = attempt(
          () => repository.listAfter(from, pageSize),
          queryError('manifest listing'),
        );
        yield page;
        after = page.isOk() ? page.value[pageSize - 1]?.referenceId : undefined;
      }
    },

    async commitStagedContent(
      resource: ResourceVersion,
      staged: MeasuredContent,
    ): Promise<EitherResult<Committed>> {
      // Must be read before the save overwrites the row, or the old hash would be lost and its
      // file never cleaned up.
      const previous = find(resource.referenceId, 'previous manifest query');
      if (previous.isErr()) return previous;
      const saved = attempt(() => repository.save({ ...resource, ...staged }), saveError);
      if (saved.isErr()) return saved;
      const replaced = previous.value?.contentHash ?? staged.contentHash;
      // A first put or unchanged content replaces nothing. When a reference moves from hash A to
      // B, the file of A goes unless another row still names A.
      if (replaced === staged.contentHash) return ok({});
      return ok({ cleanupFailure: await removeContentIfUnreferenced(replaced) });
    },

    async removeStoredReference(
      referenceId: string,
      canRemove: CanRemove = () => ok(true),
    ): Promise<EitherResult<Committed & { removed: boolean }>> {
      const found = find(referenceId, 'manifest removal query');
      if (found.isErr()) return found;
      if (!found.value) return ok({ removed: false });
      // Nothing is awaited between reading the row and deleting it, so no other code on this
      // thread can change the row after it has been judged.
      const isAllowed = canRemove(found.value);
      if (isAllowed.isErr()) return isAllowed;
      if (!isAllowed.value) return ok({ removed: false });
      const deleted = attempt(
        () => repository.delete(referenceId),
        deleteError('manifest deletion'),
      );
      if (deleted.isErr()) return deleted;
      const cleanupFailure = await removeContentIfUnreferenced(found.value.contentHash);
      return ok({ removed: true, cleanupFailure });
    },
  };
}
