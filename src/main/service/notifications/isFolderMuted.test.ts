/*
 * Checks isFolderMuted for folder '2': an id must match in full, and a non-array list mutes
 * nothing.
 */
import { expect, it } from 'vitest';
import { isFolderMuted } from './isFolderMuted.ts';

it.each([
  [{}, false],
  [{ mutedFolderIds: ['2'] }, true],
  [{ mutedFolderIds: ['102'] }, false],
  [{ mutedFolderIds: '102' }, false],
  [{ mailNotifyEnabled: false }, true],
])('with the settings %j, the inbox is muted: %s', (profile, isMuted) => {
  expect(isFolderMuted(profile, '2')).toBe(isMuted);
});
