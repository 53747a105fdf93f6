/*
 * Gives the writer a real file to write to at chosen offsets. Writing and syncing turn exceptions
 * into error results, whereas opening and closing let them reach the caller.
 */
import { type FileHandle, open } from 'node:fs/promises';
import { err, ok } from 'corvane-err-utils';
import type { RandomAccessSink } from '../src/ndb/randomAccessSink.ts';

/** A plain file as the writer's output. */
export class FileSink implements RandomAccessSink {
  readonly #file: FileHandle;

  private constructor(file: FileHandle) {
    this.#file = file;
  }

  static async create(path: string): Promise<FileSink> {
    // The flag empties a file that exists already, so no old bytes remain behind the new ones.
    return new FileSink(await open(path, 'w'));
  }

  async write(bytes: Uint8Array, fileOffset: bigint) {
    return attempt(async () => {
      let written = 0;
      // One write call may store fewer bytes than asked, so the loop continues behind those that
      // were stored.
      while (written < bytes.length) {
        const rest = bytes.length - written;
        const position = Number(fileOffset) + written;
        written += (await this.#file.write(bytes, written, rest, position)).bytesWritten;
      }
    });
  }

  async sync() {
    return attempt(() => this.#file.sync());
  }

  async close(): Promise<void> {
    await this.#file.close();
  }
}

async function attempt(operation: () => Promise<unknown>) {
  try {
    await operation();
    return ok();
  } catch (cause) {
    return err({ code: 'IO_WRITE_FILE_ERROR', reason: 'Writing the test file failed', cause });
  }
}
