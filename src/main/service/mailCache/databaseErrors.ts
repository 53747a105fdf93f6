/*
 * Turns a failed step on the mail database into an error with a code and a reason. The factories
 * take the folder, operation or item first and return a function of the message, so a caller can
 * name the context before anything has failed.
 */
import { type BasicError, GlobalErrCode } from 'corvane-err-utils';

type Describe = (message: string) => BasicError;

export const createDatabaseError =
  (operation: string, folderId: string): Describe =>
  (message) => ({
    code: GlobalErrCode.CORE_API_MAIL_CLIENT_INCREMENTAL_SYNC_UNHANDLED_ERROR,
    reason: `Database operation failed during incremental sync. Operation:[${operation}] folderId:[${folderId}] Message:[${message}]`,
  });

export const mailListReadError =
  (folderId: string): Describe =>
  (message) => ({
    code: GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR,
    reason: `read mail list from db failed. folderId:[${folderId}] Message:[${message}]`,
  });

/**
 * Passed on as it is, with no context to bind. The message is dropped here.
 */
export const mailReadError: Describe = () => ({
  code: GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR,
  reason: 'read local mail from db failed',
});

export const mailSaveError =
  (operation: string, itemId: string): Describe =>
  () => ({
    code: GlobalErrCode.CORE_API_MAIL_SAVE_DB_ERROR,
    reason: `Error occurred when saving mail to db in [${operation}]. itemId: [${itemId}]`,
  });
