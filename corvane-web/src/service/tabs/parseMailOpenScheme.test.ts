/*
 * Checks how paths and queries map to requests, including repeated parameters, doubled slashes and
 * broken percent-encoding.
 */
import { expect, it } from 'vitest';
import { parseMailOpenScheme } from './parseMailOpenScheme.ts';

it.each([
  ['/compose/x', '?mailto=mailto:a%40b.c', 'mailCompose', { mailto: 'mailto:a@b.c' }],
  ['/compose', '?mailto=a&mailto=b', 'mailCompose', {}],
  ['//mail/mailid/2%3A1', '', 'mailDetail', { type: 'mailId', mailId: '2:1' }],
  ['/mail/%E0%A4%A', '', 'mailDetail', { type: 'stableMimeId', mailStableMimeId: '%E0%A4%A' }],
  ['/mail/mailid', '?a', 'unknown', { pathname: '/mail/mailid', search: '?a', hash: '' }],
  ['/mail', '', 'unknown', { pathname: '/mail', search: '', hash: '' }],
])('reads %s%s as %s', (pathname, search, type, params) => {
  // `toEqual` ignores undefined properties, so `{ mailto: undefined }` matches the `{}` expected
  // for the repeated parameter.
  expect(parseMailOpenScheme(pathname, search, '')).toEqual({ type, params });
});
