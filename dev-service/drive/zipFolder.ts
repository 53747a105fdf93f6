import { createReadStream } from 'node:fs';
import { Zip, ZipPassThrough } from 'fflate';
import type { DriveItem, DriveStore } from './DriveStore.ts';

/** The record in which an account keeps the folder that it has prepared for download. */
export const packageRecord = (packageId: string) => `drivePackage:${packageId}`;

/** Streams a folder as an uncompressed zip archive. */
export async function* zipFolder(drive: DriveStore, folder: DriveItem) {
  const written: Uint8Array[] = [];
  const zip = new Zip((error, chunk) => {
    if (error) throw error;
    written.push(chunk);
  });

  async function* write(item: DriveItem, directory: string): AsyncGenerator<Uint8Array> {
    const path = directory + item.name + (item.uploadId ? '' : '/');
    const entry = new ZipPassThrough(path);
    zip.add(entry);
    if (item.uploadId) {
      for await (const chunk of createReadStream(drive.uploads.contentPath(item.uploadId))) {
        entry.push(chunk);
        yield* written.splice(0);
      }
    }
    entry.push(new Uint8Array(), true);
    for (const child of drive.childrenOf(item)) yield* write(child, path);
  }

  yield* write(folder, '');
  zip.end();
  yield* written;
}
