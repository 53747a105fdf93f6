/*
 * Turns a path and query into a typed request by looking at up to three decoded path segments.
 * Whatever matches no known form comes back as `unknown` with its location untouched.
 */
import { resolveUriPathSegmentsWithDecode } from 'corvane-utils';
import type { TabLocation } from './tabLocation.ts';
import { readSingleParameter } from './tabQuery.ts';

export type MailOpenRequest =
  | { type: 'mailCompose'; params: { mailto?: string } }
  | {
      type: 'mailDetail';
      params:
        | { type: 'mailId'; mailId: string }
        | { type: 'stableMimeId'; mailStableMimeId: string };
    }
  | { type: 'unknown'; params: TabLocation };

/** Reads what a link below "/open" requests: writing a mail or showing one. */
export function parseMailOpenScheme(
  pathname: string,
  search: string,
  hash: string,
): MailOpenRequest {
  // Empty segments drop out, so "//mail/mailid/2%3A1" gives "mail", "mailid" and "2:1".
  const [first, second, third] = resolveUriPathSegmentsWithDecode(pathname).filter(Boolean);
  if (first === 'compose') {
    return { type: 'mailCompose', params: { mailto: readSingleParameter(search, 'mailto') } };
  }
  if (first === 'mail' && second === 'mailid' && third) {
    return { type: 'mailDetail', params: { type: 'mailId', mailId: third } };
  }
  // The word "mailid" is reserved: "/mail/mailid" lacks its id and must not open a mail called
  // "mailid".
  if (first === 'mail' && second && second !== 'mailid') {
    return { type: 'mailDetail', params: { type: 'stableMimeId', mailStableMimeId: second } };
  }
  return { type: 'unknown', params: { pathname, search, hash } };
}
