import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { sqliteCodeOf } from './createDatabaseInstance.ts';
import { NorvoDatabaseLogger } from './norvoDatabaseLogger.ts';

const logger = new NorvoDatabaseLogger();

/** Runs an operation of a repository and turns an exception into an error record. */
export async function wrapRepoOp<T>(
  op: () => T | Promise<T>,
  reason: string,
): Promise<EitherResult<T>> {
  try {
    return ok(await op());
  } catch (exception) {
    logger.logQueryError(exception, reason);
    // The driver reports a closed connection and a wrong value as a TypeError.
    if (exception instanceof Error && (sqliteCodeOf(exception) || exception instanceof TypeError)) {
      return err(parseOrmError(exception));
    }
    return err({
      code: GlobalErrCode.STORAGE_OP_ERROR,
      reason,
      ...(exception instanceof Error && { cause: exception }),
    });
  }
}

/** The error record of a failed statement; its code ends with SQLite's own. */
export function parseOrmError(error: Error): BasicError {
  const code = sqliteCodeOf(error) ?? 'UNKNOWN';
  return {
    code: `${GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR}:${code}`,
    reason: error.message,
    cause: error,
  };
}
