/*
 * Wraps the repositories' throwing inserts for the import, so that a failed write comes back as an
 * error result instead of an exception.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../../utils/exceptions.ts';
import { sqliteCodeOf } from '../../storage/database/createDatabaseInstance.ts';
import type { AttachmentDataRepo, AttachmentRepo, FolderRepo, MailRepo } from './tables.ts';

/**
 * `write` must be synchronous, since a promise it returned would not be awaited. If `sqliteCodeOf`
 * gives 'SQLITE_FULL', the error code ends in ':SQLITE_FULL'; other exceptions get the general
 * storage code.
 */
function withResult<Input>(write: (input: Input) => void) {
  return async (input: Input): Promise<EitherResult<undefined>> => {
    try {
      write(input);
      return ok();
    } catch (exception) {
      const sqliteCode = sqliteCodeOf(exception);
      const code = sqliteCode
        ? `${GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR}:${sqliteCode}`
        : GlobalErrCode.STORAGE_OP_ERROR;
      return err({ code, reason: messageOf(exception) });
    }
  };
}

export const createPSTFolderRepository = (repo: FolderRepo) => ({ save: withResult(repo.insert) });

export const createPSTMailRepository = (repo: MailRepo) => ({ save: withResult(repo.insert) });

export const createPSTMailAttachmentRepository = (repo: AttachmentRepo) => ({
  save: withResult(repo.insert),
});

export const createPSTAttachmentDataRepository = (repo: AttachmentDataRepo) => ({
  saveIfAbsent: withResult(repo.insertOrIgnore),
});
