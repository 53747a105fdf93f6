/*
 * Fills the {email} and {calId} placeholders of a URL template, encoding each value with
 * encodeURI: '{calId}.ics' with the id 'a b' gives 'a%20b.ics'. A template with any other
 * placeholder gives an error before anything is replaced, so no half-filled URL gets out.
 */
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';

export function buildInternetCalendarUrl({
  email,
  internetCalendarId,
  urlTemplate,
}: {
  email: string;
  internetCalendarId: string;
  urlTemplate: string;
}): EitherResult<{ url: string }> {
  const values = new Map([
    ['email', email],
    ['calId', internetCalendarId],
  ]);
  const placeholder = /\{(\w+)\}/g;
  if ([...urlTemplate.matchAll(placeholder)].some(([, name = '']) => !values.has(name))) {
    return err({
      code: GlobalErrCode.INTERNET_CALENDAR_URL_BUILT_FAILED_MATCH_ERROR,
      reason: `keys to encode match failed, urlTemplate:${urlTemplate}, all keys: email, internetCalendarId`,
    });
  }
  return ok({
    url: urlTemplate.replace(placeholder, (_, name: string) => encodeURI(values.get(name) ?? '')),
  });
}
