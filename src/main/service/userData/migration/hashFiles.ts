/*
 * Runs a given operation over the files of a manifest with a fixed number of workers and gathers
 * their results. The workers share one iterator, one result list and one stop flag; directories
 * are skipped.
 */
import {
  type Cancellable,
  cancelled,
  completed,
  type IsCancellationRequested,
} from './cancellable.ts';
import type { FileEntry, ManifestEntry } from './directoryManifest.ts';
import type { HashedFileEntry } from './manifestSnapshot.ts';

/** Many small files take a disk less time when they come together. */
const parallelFiles = 32;

/** Has the files of a manifest read, several at a time; one that fails cancels the others. */
export async function hashFiles(
  entries: readonly ManifestEntry[],
  isCancellationRequested: IsCancellationRequested,
  hash: (
    file: FileEntry,
    isStopRequested: IsCancellationRequested,
  ) => Promise<Cancellable<Pick<HashedFileEntry, 'size' | 'sha256'>>>,
): Promise<Cancellable<HashedFileEntry[]>> {
  const files = entries.filter((entry) => entry.kind === 'file');
  // One iterator for all workers hands each file out once. A worker that leaves its loop early
  // does not close it for the others, as array iterators have no return method.
  const waiting = files.values();
  const hashed: HashedFileEntry[] = [];
  let hasStopped = false;
  const isStopRequested = async () => hasStopped || isCancellationRequested();

  async function hashWaitingFiles(): Promise<Cancellable<undefined>> {
    for (const file of waiting) {
      const content = await hash(file, isStopRequested);
      if (content.isErr() || content.value.status === 'cancelled') {
        hasStopped = true;
        return content.isErr() ? content : cancelled;
      }
      hashed.push({ kind: 'file', relativePath: file.relativePath, ...content.value.value });
    }
    return completed(undefined);
  }
  const endings = await Promise.all(Array.from({ length: parallelFiles }, hashWaitingFiles));
  // Errors are looked for first, because a failure makes other workers end as cancelled and would
  // be hidden behind them.
  const failure = endings.find((ending) => ending.isErr());
  if (failure) return failure;
  // A stopped worker leaves its file out of the list, so a shorter list means cancelled. No files
  // at all count as completed.
  return hashed.length === files.length ? completed(hashed) : cancelled;
}
