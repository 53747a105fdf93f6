import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Runs an operation of an object-mapped store and turns an exception into an error record. */
export async function wrapRepoOp<T>(
  op: () => Promise<T>,
  reason: string,
): Promise<EitherResult<T>> {
  try {
    return ok(await op());
  } catch (exception) {
    // The object mapping takes a while to load, and a store that fails has loaded it already.
    const { TypeORMError } = await import('typeorm');
    if (exception instanceof TypeORMError) return err(parseOrmError(exception));
    return err({
      code: GlobalErrCode.STORAGE_OP_ERROR,
      reason,
      ...(exception instanceof Error && { cause: exception }),
    });
  }
}

/** The error record of a failure of the object mapping; it names the driver's own code. */
export function parseOrmError(error: Error): BasicError {
  const driverError = 'driverError' in error ? error.driverError : undefined;
  const code =
    driverError instanceof Error && 'code' in driverError ? String(driverError.code) : 'UNKNOWN';
  return { code: `${GlobalErrCode.DESKTOP_DB_TYPEORM_ERROR}:${code}`, reason: error.message };
}
