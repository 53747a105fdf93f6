import BetterSqlite3 from 'better-sqlite3';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { messageOf } from '../../../utils/exceptions.ts';
import type { AttachmentDataRepo, AttachmentRepo, FolderRepo, MailRepo } from './tables.ts';

function withResult<Input>(write: (input: Input) => void) {
  return async (input: Input): Promise<EitherResult<undefined>> => {
    try {
      write(input);
      return ok();
    } catch (exception) {
      const code =
        exception instanceof BetterSqlite3.SqliteError
          ? `${GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR}:${exception.code}`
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
