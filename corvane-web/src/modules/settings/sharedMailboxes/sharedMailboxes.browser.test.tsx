import { err, ok } from 'corvane-err-utils';
import { colleagueEmail, sampleEmail, unwrap } from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import {
  button,
  failNext,
  gone,
  renderSettings,
  row,
  shown,
  text,
} from '../testing/renderSettings.tsx';
import { loadAccountTargets, mergeSharedMailboxTargets } from './sharedMailboxes.ts';

const account = (accountId: string) => ({ accountId, email: `${accountId}@example.com` });

it('lists a mailbox once, with a grant for each account and path', () => {
  const merged = mergeSharedMailboxTargets([
    {
      account: account('a'),
      targets: [
        {},
        { value: ' Desk@example.com ' },
        { email: 'desk@example.com', name: 'Desk', source: 'GROUP' },
      ],
    },
    {
      account: account('b'),
      targets: [{ email: 'DESK@example.com', relationships: ['SEND_AS', 'LOGIN'] }],
    },
  ]);
  expect(merged).toMatchObject([
    {
      key: 'email:v1:desk@example.com',
      name: 'Desk',
      grants: [
        { key: 'a:1', source: 'USER', relationships: [] },
        { key: 'a:2', source: 'GROUP' },
        { key: 'b:0', relationships: ['LOGIN', 'SEND_AS'] },
      ],
    },
  ]);
});

it('reads up to the total from a service that caps its pages, and fails with any page', async () => {
  const load = (failingOffset?: number) =>
    loadAccountTargets(account('a'), async () =>
      ok({
        settingsSDK: {
          listSharedWithMe: async ({ offset }) =>
            offset === failingOffset
              ? err({ code: 'http:500', reason: '' })
              : ok({ targets: [{ value: `${offset}` }], total: 3 }),
        },
      }),
    );
  expect(unwrap(await load()).targets).toEqual([{ value: '0' }, { value: '1' }, { value: '2' }]);
  expect((await load(1)).isErr()).toBe(true);
});

it('shows what is shared with all accounts, and retries the one that failed', async () => {
  await renderSettings('shared-mailbox', {
    accounts: [sampleEmail, colleagueEmail],
    async prepare(backend) {
      await backend.requestAs(sampleEmail, 'AccountAddSharedMembers', {
        userIdOrEmail: sampleEmail,
        members: [
          {
            value: colleagueEmail,
            type: 'USER',
            relationships: ['SEND_AS'],
            sendMimeType: { calendar: false },
          },
        ],
      });
      await failNext(backend, 'AccountListSharedWithMe');
    },
  });
  await shown(text(/one of your accounts couldn't be loaded/));
  await button('Retry').click();
  await gone(button('Retry'));
  await expect.element(row('Mei Tanaka')).toMatchTextContent('Send on behalf (Mail and calendar)');
  await button('Details', row('Clara Whitfield')).click();
  await expect.element(row(colleagueEmail)).toMatchTextContent('Send as (Mail)');
  await button('All shared mailboxes').click();
  await shown(row('Mei Tanaka'));
});
