import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { mkdir, readdir, rename, rm } from 'node:fs/promises';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { EitherResult } from 'corvane-err-utils';
import { replaceFile, syncDirectoryOnDisk } from '../utils/fileOperations/index.ts';
import { currentVersionFile, entryScript } from './installedVersions.ts';

const run = promisify(execFile);

/** Unpacks verified packages next to each other, and chooses the one that the next start runs. */
export class UpdateInstaller {
  readonly #directory: string;
  readonly #runningVersion: string;

  constructor(directory: string, runningVersion: string) {
    this.#directory = directory;
    this.#runningVersion = runningVersion;
  }

  /** Clears away earlier downloads and versions, and returns the path to download to. */
  async prepareDownload(): Promise<string> {
    await mkdir(this.#directory, { recursive: true, mode: 0o700 });
    for (const name of await readdir(this.#directory)) {
      if (name === currentVersionFile || name === this.#runningVersion) continue;
      await rm(join(this.#directory, name), { recursive: true, force: true });
    }
    return join(this.#directory, 'download.tar.gz');
  }

  /** The version's folder appears only once it is complete, and on the disk. */
  async unpack(archive: string, version: string, signal: AbortSignal): Promise<void> {
    const staging = join(this.#directory, 'unpacking');
    await mkdir(staging);
    try {
      const env = { ...process.env, LC_ALL: 'C' };
      const options = ['-xzf', archive, '--no-same-owner', '-C', staging];
      await run('tar', options, { signal, env }).catch((error: Error) => {
        const isDiskFull = /No space left on device|quota exceeded|Wrote only/.test(error.message);
        throw isDiskFull ? Object.assign(error, { code: 'ENOSPC' }) : error;
      });
      if (!existsSync(join(staging, entryScript))) {
        const message = `The package of ${version} holds no application`;
        throw Object.assign(new Error(message), { code: 'ERR_UPDATER_INVALID_PACKAGE' });
      }
      // Otherwise a power cut soon after the installation would leave empty files. Node can sync only
      // one file at a time, and here are hundreds.
      await run('sync', ['-f', staging], { signal });
      await rename(staging, join(this.#directory, version));
      await syncDirectoryOnDisk(this.#directory);
    } finally {
      await rm(staging, { recursive: true, force: true });
    }
  }

  activate(version: string): Promise<EitherResult<unknown>> {
    return replaceFile(join(this.#directory, currentVersionFile), version);
  }
}
