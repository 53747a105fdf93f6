/*
 * Produces PST files for tests and alters them afterwards. writeTestPst feeds the package's own
 * writer from a plain record of folders and mails and writes through a FileSink. patchPstData
 * works on the finished file, so it has to wait until the promise of writeTestPst has resolved.
 */
import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { ok } from 'corvane-err-utils';
import { computePstCrc32 } from '../src/binary/computePstCrc32.ts';
import { type PstMessage, writePst } from '../src/index.ts';
import { encodePstPermutativeData } from '../src/ndb/permutativeEncoding.ts';
import { FileSink } from './fileSink.ts';

export { memorySource } from './memorySource.ts';

/** Mails by the path of their folder, such as "Inbox/Invoices". A parent comes before its children. */
export type TestPstFolders = Record<string, Iterable<Partial<PstMessage>>>;

export async function writeTestPst(path: string, folders: TestPstFolders): Promise<string> {
  const sink = await FileSink.create(path);
  const written = await writePst(
    { sink, store: { displayName: 'Test' }, createStoreRecordKey: () => ok(randomBytes(16)) },
    async (writer) => {
      // The empty path stands for the root. "Inbox" looks up its parent under '' and
      // "Inbox/Invoices" under "Inbox", which must be in the map by then; an unknown parent falls
      // back to the root.
      const refs = new Map([['', writer.root]]);
      for (const [folderPath, mails] of Object.entries(folders)) {
        const names = folderPath.split('/');
        const parent = refs.get(names.slice(0, -1).join('/')) ?? writer.root;
        const name = names.at(-1);
        const folder = name ? writer.createFolder(parent, { name }) : ok(writer.root);
        if (folder.isErr()) return folder;
        refs.set(folderPath, folder.value);
        for (const mail of mails) {
          const message = { subject: '', attachments: [], ...mail };
          const added = await writer.addMessage(folder.value, message);
          if (added.isErr()) return added;
        }
      }
      return ok();
    },
  );
  // The sink is closed before the result is looked at, so a failed write does not leave it open.
  await sink.close();
  if (written.isErr()) throw new Error(written.value.reason);
  return path;
}

/**
 * Replaces the first occurrence of some bytes in a file's data, to store what the writer cannot.
 * The block keeps its old checksum when `isDamage` is set.
 */
export function patchPstData(path: string, from: Buffer, to: Buffer, { isDamage = false } = {}) {
  const file = readFileSync(path);
  // The data is stored encoded, so the encoded form of the bytes is searched for and written.
  const position = file.indexOf(encodePstPermutativeData(from));
  if (position < 0) throw new Error(`The file does not hold ${from.toString('hex')}`);
  for (let end = Math.ceil(position / 64) * 64; ; end += 64) {
    const length = file.readUInt16LE(end - 16);
    // A block fills whole units of 64 bytes and ends with a trailer of 16: 100 bytes of data take
    // 128.
    const start = end - Math.ceil((length + 16) / 64) * 64;
    const data = file.subarray(start, start + length);
    if (start > position || file.readUInt32LE(end - 12) !== computePstCrc32(data)) continue;
    file.set(encodePstPermutativeData(to), position);
    // The data is a view of the file's buffer, so this checksum already covers the new bytes.
    if (!isDamage) file.writeUInt32LE(computePstCrc32(data), end - 12);
    return writeFileSync(path, file);
  }
}
