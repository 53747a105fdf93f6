import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

/** Reads an absolute URL into its parts. This client uses `URL.parse`. */
export function parseUrl(text: string): EitherResult<URL> {
  const url = URL.parse(text);
  return url ? ok(url) : err({ code: GlobalErrCode.INVALID_URL, reason: 'Invalid URL' });
}
