/*
 * Checks the two rules that decide which account is primary and whether a confirmed removal still
 * holds. Both are pure functions, so short id-to-status objects turned into account lists are
 * enough, without a window or a bridge.
 */
import { expect, it } from 'vitest';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import { isRemovalConfirmationStale, resolvePrimaryAccountId } from './accountRules.ts';

const list = (statuses: Record<string, AccountInfo['status']>) =>
  Object.entries(statuses).map(([accountId, status], displayOrder) => ({
    accountId,
    status,
    displayOrder,
    email: accountId,
    displayName: '',
    avatarAddr: '',
  }));

it('prefers the stored primary account only while it is ready', () => {
  const accounts = list({ a: 'offline', b: 'ready', c: 'ready' });
  // The three lookups cover a stored id that is ready, one that is offline and none at all. The
  // last two fall back to b, the first ready account in the list.
  const resolved = ['c', 'a', undefined].map((id) => resolvePrimaryAccountId(accounts, id));
  expect(resolved).toEqual(['c', 'b', 'b']);
  expect(resolvePrimaryAccountId(list({ a: 'reauth_required' }), 'a')).toBeUndefined();
});

it.each([
  ['nothing changed', 'a', { a: 'ready', b: 'ready' }, 'a', false],
  ['the account is gone', 'b', { a: 'ready' }, 'a', true],
  ['its status changed', 'b', { a: 'ready', b: 'offline' }, 'a', true],
  ['another account became primary', 'a', { a: 'ready', b: 'ready' }, 'b', true],
  ['the primary lost its last successor', 'a', { a: 'ready', b: 'offline' }, 'a', true],
  ['an unrelated account appeared', 'b', { a: 'ready', b: 'ready', c: 'offline' }, 'a', false],
] as const)('judges a removal after %s', (_name, accountId, now, primaryAccountId, isStale) => {
  const confirmed = { accounts: list({ a: 'ready', b: 'ready' }), primaryAccountId: 'a' };
  const current = { accounts: list(now), primaryAccountId };
  expect(isRemovalConfirmationStale({ accountId, confirmed, current })).toBe(isStale);
});
