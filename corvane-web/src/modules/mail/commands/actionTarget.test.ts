import { expect, it } from 'vitest';
import { getSenderCandidates } from './actionTarget.ts';

it.each([
  ['ann@x.example', 'ann@x.example'],
  ['daemon', 'daemon'],
  ['northmere.example', undefined],
  ['@northmere.example', undefined],
])('can block and trust the sender %s as %s', (displayEmail, sender) => {
  const from = { email: displayEmail, name: '', displayEmail, displayName: '' };
  const item = { id: '1', from, read: true, tagList: [], folderId: '2' };
  const target = { type: 'mail', ids: ['1'], items: [item] } as const;
  expect(getSenderCandidates(target)).toEqual({
    addToBlacklistAddresses: sender ? [sender] : [],
    whitelistCandidateAddress: sender,
  });
});
