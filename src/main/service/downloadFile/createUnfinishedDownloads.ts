import { randomUUID } from 'node:crypto';
import { access, mkdir, readdir, readFile, rm, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import { getLogger } from '../../monitor/logger.ts';
import { isMissing } from '../../utils/fileOperations/index.ts';
import {
  downloadingSuffix,
  type StreamWriter,
  writeReadableStreamToFile,
} from './writeStreamToFile.ts';

const logger = getLogger('main.service.downloadFile');

/**
 * Keeps a note of each download that is being written, so that the next start finds what is left of it
 * in the user's folder if the application is killed.
 */
export function createUnfinishedDownloads(notesPath: string) {
  const running = new Map<string, string>();

  async function note(path: string, downloadingPath: string): Promise<void> {
    try {
      await mkdir(notesPath, { recursive: true });
      await writeFile(path, downloadingPath, { mode: 0o600 });
    } catch (exception) {
      logger.warn('a download could not be noted', exception);
    }
  }

  const write: StreamWriter = async (download) => {
    const notePath = join(notesPath, randomUUID());
    const downloadingPath = download.finalFilePath + downloadingSuffix;
    running.set(notePath, downloadingPath);
    const noted = note(notePath, downloadingPath);
    // At once, as the stream needs somebody who listens for its errors.
    const written = await writeReadableStreamToFile(download);
    await noted;
    await rm(notePath, { force: true }).catch((exception) =>
      logger.warn('the note of a download stays', exception),
    );
    running.delete(notePath);
    return written;
  };

  async function deleteLeftover(notePath: string): Promise<void> {
    const path = await readFile(notePath, 'utf8');
    // The user may be saving the same file again.
    if (running.values().some((current) => current === path)) return;
    // A note that was cut short names another file.
    if (path.endsWith(downloadingSuffix)) {
      // Throws while the drive is unplugged, which keeps the note for a later start.
      await access(dirname(path));
      await rm(path, { force: true });
    }
    await rm(notePath, { force: true });
  }

  function logFailure(exception: unknown): void {
    if (!isMissing(exception)) logger.warn('an unfinished download stays', exception);
  }

  return {
    write,
    /** Deletes what the last run has left. */
    async deleteLeftovers(): Promise<void> {
      const names = await readdir(notesPath).catch(logFailure);
      for (const name of names ?? []) await deleteLeftover(join(notesPath, name)).catch(logFailure);
    },
  };
}
