import { colleagueEmail, sampleEmail, startTestSdk, unwrap } from 'corvane-testing/node';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { filterHollburnRecipients } from './filterHollburnRecipients.ts';

let test: Awaited<ReturnType<typeof startTestSdk>>;
beforeAll(async () => {
  test = await startTestSdk();
});
afterAll(() => test.stop());

it('completes keywords, and says when there are more matches', async () => {
  const search = async (keyword: string, accountOnly = false) =>
    unwrap(await test.sdk.peopleSDK.getContactsByKeyword({ keyword, accountOnly }));
  expect((await search('sam taylor')).result.map(({ email }) => email)).toEqual([
    'sam.taylor@northmere.example',
    'sam.taylor2@northmere.example',
  ]);
  expect((await search('finance')).result).toMatchObject([{ sourceType: 'GROUP' }]);
  expect((await search('finance', true)).result).toEqual([]);
  expect((await search('northmere')).hasMore).toBe(true);
});

it('never takes someone who writes under another address for its owner', async () => {
  const from = { name: 'Mei <mei.tanaka@northmere.example>', email: 'zz@evil.example' };
  const other = { email: '"mei.tanaka@northmere.example"@evil.example' };
  for (const sender of [from, other]) {
    test.service.control.receiveMail({ email: sampleEmail, from: sender, subject: 'Hello' });
  }
  const search = async (keyword: string) =>
    unwrap(await test.sdk.peopleSDK.getContactsByKeyword({ keyword })).result;
  expect((await search('mei.tanaka@')).map(({ email }) => email)).toEqual([
    'mei.tanaka@northmere.example',
  ]);
  const names = { name: from.email, displayName: from.email };
  expect(await search('zz@')).toMatchObject([names]);
});

it('recognises a mail group and pages through its members', async () => {
  const { resolveRecipients, getMailGroupMembers } = test.sdk.peopleSDK;
  const address = 'finance@northmere.example';
  const { dataList } = unwrap(
    await resolveRecipients([{ email: address }, { email: colleagueEmail }]),
  );
  expect(dataList?.map(({ type }) => type)).toEqual(['2', '1']);
  const page = unwrap(await getMailGroupMembers({ address, offset: 4, length: 50 }));
  expect([page.members.length, page.total]).toEqual([2, 6]);
});

it('tells a missing certificate from a present one', async () => {
  const results = unwrap(
    await test.sdk.peopleSDK.getContactSMIMEPublicKeys([colleagueEmail, 'ann@hollin.example']),
  );
  expect(results.map((result) => Boolean(unwrap(result).detail))).toEqual([true, false]);
});

it('offers users of the affiliated firm only its own people, but all groups', () => {
  const profiles = [
    { sourceType: 'USER', displayEmail: 'a@Hollburn-Inc.example' },
    { sourceType: 'USER', displayEmail: 'b@other.example' },
    { sourceType: 'GROUP', displayEmail: 'c@other.example' },
  ];
  expect(filterHollburnRecipients(profiles, 'me@other.example')).toBe(profiles);
  expect(filterHollburnRecipients(profiles, 'me@hollburn-inc.example')).toEqual([
    profiles[0],
    profiles[2],
  ]);
  expect(filterHollburnRecipients(profiles, 'me@other.example', '@Other.example')).toEqual([
    profiles[1],
    profiles[2],
  ]);
});
