import { type EitherResult, GlobalErrCode, ok } from 'corvane-err-utils';
import type { Backup, BackupStorage, LocalFileSnapshot } from './backupStorage.ts';

/** The files of a backup whose bytes are stored, by id. A missing backup has none. */
export async function readAvailableLocalFiles(
  storage: Pick<BackupStorage<Backup>, 'get'>,
  localDraftId: string,
): Promise<EitherResult<Map<string, LocalFileSnapshot>>> {
  const files = new Map<string, LocalFileSnapshot>();
  const backup = await storage.get(localDraftId);
  if (backup.isErr()) {
    const isMissing = backup.value.code === GlobalErrCode.INDEXEDDB_DRAFT_STORAGE_NOT_FOUND;
    return isMissing ? ok(files) : backup;
  }
  for (const file of backup.value.localFiles) {
    if (file.content && !files.has(file.id)) files.set(file.id, file);
  }
  return ok(files);
}
