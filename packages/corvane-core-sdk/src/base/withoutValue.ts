import type { EitherResult } from 'corvane-err-utils';

export function withoutValue(result: EitherResult<unknown>): EitherResult<undefined> {
  return result.applyOnOk(() => undefined);
}
