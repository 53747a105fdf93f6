import { randomBytes } from 'node:crypto';
import { resolve } from 'node:path';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type PstArchiveWriter,
  toPSTFileWriterCause,
  validatePstUnicodeStringEncoding,
  type WrittenPst,
  writePst,
} from 'pst-file-writer';
import { FileOutputTransaction } from './FileOutputTransaction.ts';

const STORE_RECORD_KEY_BYTE_LENGTH = 16;

export function createStoreRecordKey(): EitherResult<Uint8Array> {
  try {
    return ok(randomBytes(STORE_RECORD_KEY_BYTE_LENGTH));
  } catch (cause) {
    return err({
      code: GlobalErrCode.PST_WRITER_STORE_KEY_CREATE_FAILED,
      reason: 'Failed to create the PST Store Record Key',
      cause: toPSTFileWriterCause(cause),
    });
  }
}

/** Writes a PST file and publishes it if everything succeeded. Otherwise no file is left. */
export async function writePstFile(
  { path, store }: { path: string; store: { displayName: string } },
  populate: (writer: PstArchiveWriter) => Promise<EitherResult<unknown>>,
): Promise<EitherResult<WrittenPst & { path: string }>> {
  if (path === '') return invalidPath('PST output path must not be empty');
  if (path.includes('\0')) return invalidPath('PST output path must not contain an embedded NUL');
  const checkedName = validatePstUnicodeStringEncoding(store.displayName);
  if (checkedName.isErr()) {
    const code = GlobalErrCode.PST_WRITER_INVALID_DISPLAY_NAME;
    const reason = 'PST Store display name cannot be encoded';
    return err({ code, reason, cause: checkedName.value });
  }
  const created = await FileOutputTransaction.create(resolve(path));
  if (created.isErr()) return created;
  const transaction = created.value;
  const { sink } = transaction;

  const written = await writePst({ sink, store, createStoreRecordKey }, populate).catch(
    async (exception) => {
      const discarded = await transaction.discard();
      if (discarded.isOk()) throw exception;
      const failures = [exception, discarded.value];
      throw new AggregateError(failures, 'PST writing and transaction cleanup both failed');
    },
  );
  const synced = written.isOk() ? (await sink.sync()).applyOnOk(() => written.value) : written;
  if (synced.isOk()) {
    return (await transaction.publish()).applyOnOk((path) => ({ ...synced.value, path }));
  }
  const discarded = await transaction.discard();
  if (discarded.isOk()) return synced;
  const failures = [synced.value, discarded.value.cause ?? discarded.value];
  const cause = new AggregateError(failures, 'PST operation and transaction cleanup both failed');
  return err({ ...discarded.value, cause });
}

function invalidPath(reason: string) {
  return err({ code: GlobalErrCode.PST_WRITER_INVALID_OUTPUT_PATH, reason });
}
