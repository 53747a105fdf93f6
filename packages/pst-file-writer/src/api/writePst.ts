import { type EitherResult, ok } from 'corvane-err-utils';
import { pstWriterError } from '../binary/pstWriterError.ts';
import { validatePstUnicodeStringEncoding } from '../ltp/pstString.ts';
import { STORE_RECORD_KEY_BYTE_LENGTH } from '../messaging/messageStore.ts';
import { IncrementalNdbWriter } from '../ndb/incrementalNdbWriter.ts';
import type { RandomAccessSink } from '../ndb/randomAccessSink.ts';
import { type PstArchiveWriter, PstArchiveWriterImplementation } from '../writer/archiveWriter.ts';
import { encodeUnicodeFolderPst } from '../writer/writeUnicodeFolderPst.ts';

export interface WritePstOptions {
  /** The new, empty file. The caller throws it away when the writing fails. */
  sink: RandomAccessSink;
  store: { displayName: string };
  /** Returns 16 random bytes, by which mail programs tell this file from others. */
  createStoreRecordKey: () => EitherResult<Uint8Array>;
}

export interface WrittenPst {
  byteLength: number;
  /** The folders that `populate` created. */
  folderCount: number;
  messageCount: number;
}

/**
 * Writes a new PST file with the folders and mails that `populate` adds. A file whose writing
 * failed, was cancelled or was interrupted has no header, so no program takes it for a finished
 * one.
 */
export async function writePst(
  { sink, store: { displayName }, createStoreRecordKey }: WritePstOptions,
  populate: (writer: PstArchiveWriter) => Promise<EitherResult<unknown>>,
): Promise<EitherResult<WrittenPst>> {
  const checkedName = validatePstUnicodeStringEncoding(displayName);
  if (checkedName.isErr()) {
    return pstWriterError(
      'PST_WRITER_INVALID_DISPLAY_NAME',
      'PST Store display name cannot be encoded',
      checkedName.value,
    );
  }
  const createdKey = createStoreRecordKey();
  if (createdKey.isErr()) return createdKey;
  if (createdKey.value.length !== STORE_RECORD_KEY_BYTE_LENGTH) {
    return pstWriterError(
      'PST_WRITER_STORE_KEY_CREATE_FAILED',
      'PST Store Record Key must contain exactly 16 bytes',
    );
  }
  const recordKey = Uint8Array.from(createdKey.value);
  const database = new IncrementalNdbWriter(sink, { cryptMethod: 'permute', uniqueValue: 1 });
  const writer = new PstArchiveWriterImplementation(database, recordKey);
  try {
    const populated = await populate(writer);
    if (populated.isErr()) return populated;
    const archive = await writer.finish();
    if (archive.isErr()) return archive;
    const store = { displayName, recordKey };
    const written = await database.writeNodes(encodeUnicodeFolderPst({ store, ...archive.value }));
    if (written.isErr()) return written;
    const finalized = await database.finalize();
    if (finalized.isErr()) return finalized;
    const { folders, contents } = archive.value;
    const messageCount = contents.values().reduce((sum, folder) => sum + folder.contentCount, 0);
    return ok({ byteLength: finalized.value, folderCount: folders.length, messageCount });
  } finally {
    // The caller may close the file as soon as this function has resolved.
    await writer.invalidate();
    await database.settle();
  }
}
