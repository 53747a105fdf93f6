import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { advanceClock, settled, setUpPeopleTest } from '../testing/setUpPeopleTest.ts';
import { uniqueProfileByEmail } from './userProfiles.ts';

const test = setUpPeopleTest();
const namesOf = (profiles: readonly { displayName: string }[] = []) =>
  profiles.map(({ displayName }) => displayName);

it('finds accounts, contacts and groups, and sends nothing for the same word within a minute', async () => {
  const searchPeopleTypeList = ['directory', 'personalContact', 'mailGroup'] as const;
  const search = (people = test.people) =>
    people.getSearchPeopleRM({ keyword: 'ann', searchPeopleTypeList });
  const model = search();
  expect(Object.values((await settled(model)).searchResult).map(namesOf)).toEqual([
    ['Hanna Berg'],
    ['Anneke de Vries'],
    ['Berth planning'],
  ]);
  const his = (await test.connectJonas()).sdk.peopleSDK;
  expect((await settled(search(his))).searchResult.personalContact).toEqual([]);

  advanceClock(59_000);
  expect(search()).toBe(model);
  expect(test.clara.sent('RecipientSearchPeople')).toHaveLength(1);
  advanceClock(61_000);
  const later = search();
  expect(later).not.toBe(model);
  test.people.dispose();
  expect(search()).not.toBe(later);
});

it('keeps only the wanted kind, and retries a failed search on the next lookup', async () => {
  test.failNext('RecipientSearchPeople');
  const model = test.people.getSearchPersonalContactRm('ann');
  expect((await settled(model)).error).toBeDefined();
  expect(test.people.getSearchPersonalContactRm('ann')).toBe(model);
  expect(await settled(model)).not.toHaveProperty('error');
  expect(namesOf(model.value.entries)).toEqual(['Anneke de Vries']);
  const all = await settled(test.people.getSearchContactListRM('ann'));
  expect(namesOf(all.entries)).toEqual(['Hanna Berg', 'Anneke de Vries', 'Berth planning']);
});

it('finds a contact as soon as it is saved, and no longer once it is removed', async () => {
  const shown = test.people.getSearchPersonalContactRm('quist');
  const unsubscribe = shown.onUpdate(() => undefined);
  const suggest = async () => (await settled(test.people.getSearchContactListRM('quist'))).entries;
  expect(await suggest()).toEqual([]);

  const basicInfo = { email: 'zq@tugs.example', name: 'Zoe Quist' };
  const { contactId } = unwrap(await test.people.saveContact({ basicInfo, tagIds: [] }));
  expect(namesOf(await suggest())).toEqual(['Zoe Quist']);
  await expect.poll(() => namesOf(shown.value.entries)).toEqual(['Zoe Quist']);
  unwrap(await test.people.removePersonalContacts({ contactIds: [contactId] }));
  await expect.poll(() => shown.value.entries).toEqual([]);
  unsubscribe();
});

it('pages mail groups and meeting rooms by cursor', async () => {
  const groups = test.people.getSearchMailGroupListRM('northmere', { size: 2, types: ['STATIC'] });
  expect((await settled(groups)).hasMore).toBe(true);
  await groups.loadMore();
  expect([groups.value.entries.length, groups.value.hasMore]).toEqual([3, false]);

  const first = (await test.people.getSearchMeetingRoomByKeyword('', 3)).searchResult;
  const rest = await test.people.getSearchMeetingRoomByKeyword('', 3, first.nextCursor);
  expect([first.users.length, rest.searchResult.users.length]).toEqual([3, 2]);
});

it('merges profiles by either address, but never by a missing one', () => {
  const profiles = [{ email: 'a', displayEmail: 'b' }, { email: 'b' }, { email: 'c' }, {}, {}];
  expect(uniqueProfileByEmail(profiles)).toEqual(profiles.toSpliced(1, 1));
});
