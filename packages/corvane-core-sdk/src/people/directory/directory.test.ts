import { err, ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { at, settled, setUpPeopleTest } from '../testing/setUpPeopleTest.ts';

const test = setUpPeopleTest();

it('gathers chain lookups into one request, and fails only the unknown department', async () => {
  const ids = ['nightShift', 'gone', 'nightShift'];
  const [night, gone] = await Promise.all(ids.map((id) => test.people.getDepartmentChain(id)));
  expect(night?.value).toMatchObject(
    ['Northmere', 'Operations', 'Quayside', 'Night Shift'].map((name) => ({ name })),
  );
  expect(gone?.value).toMatchObject({ code: 'PEOPLE_BATCH_GET_DEPARTMENT_CHAIN_NOT_FOUND' });
  await Promise.all(ids.map((id) => test.people.getDepartmentChain(id)));
  expect(test.clara.sent('DirectoryGetDepartmentsChain')).toEqual([
    { ids: ['nightShift', 'gone'] },
    { ids: ['gone'] },
  ]);
});

it.each([false, true])('pages through a large department (gateway: %s)', async (useOpenApi) => {
  const { id: departmentId } = test.clara.service.control.addDepartment({ name: 'X', size: 250 });
  const root = unwrap(await test.people.getRootDepartment());
  expect(unwrap(await test.people.getSubDepartmentList(root.id)).at(-1)).toMatchObject({
    id: departmentId,
    hasUsers: true,
    hasSubDepartments: false,
  });
  const list = test.people.getAccountListRM({ departmentId, useOpenApi });
  await settled(list);
  test.failNext('AccountGetAccountList');
  await list.loadMore();
  expect(list.value.error).toBeDefined();
  await list.loadMore();
  expect(list.value.entries.at(-1)?.displayName).toBe('Docker 40');
  expect(unwrap(await test.people.getAllAccountList({ departmentId, useOpenApi }))).toHaveLength(
    250,
  );
});

it('keeps a list that waits for its department as it is during a reload', async () => {
  const list = test.people.getAccountListRM({});
  const { value } = list;
  await list.reload({ isSilence: true });
  expect(list.value).toEqual(value);
});

it('remembers that there are no meeting rooms, but not a failed request', async () => {
  const key = 'DirectoryGetRootMeetingRoomDepartment';
  test.failNext(key);
  expect((await test.people.getRootMeetingRoomDepartment()).isErr()).toBe(true);
  test.clara.interceptNext(key, () => err({ code: 'rpc:department.notFound', reason: '' }));
  expect(unwrap(await test.people.getRootMeetingRoomDepartment())).toBeUndefined();
  expect(unwrap(await test.people.getRootMeetingRoomDepartment())).toBeUndefined();
});

it('lists a team upwards and downwards', async () => {
  const team = async (type: number) =>
    unwrap(await test.people.getTeamContacts({ email: at('bridget.quinn'), type })).map(
      ({ displayName }) => displayName,
    );
  expect((await team(0))[0]).toBe('Ulla Nyberg');
  expect(await team(1)).toEqual(['Kwame Boateng']);
});

it('browses and searches the shared contacts', async () => {
  const root = unwrap(await test.people.getRootSharedFolder());
  expect(unwrap(await test.people.getSubSharedFolderList(root.id))).toHaveLength(3);
  expect(unwrap(await test.people.getSharedContactFoldersChain('lines'))).toHaveLength(3);
  const { entries } = await test.people.getSearchSharedContactList('greta');
  const info = unwrap(await test.people.getSharedContactInfo(entries[0]?.id ?? ''));
  expect(info).toMatchObject({ companyName: 'Halvorsen Cranes', workPhone: expect.any(String) });
});

it('stops collecting shared contacts at an empty or failed page', async () => {
  const key = 'DirectoryGetSharedContactsList';
  const overstate = () =>
    test.clara.interceptNext(key, async (send) => ok({ ...unwrap(await send()), total: 99 }));
  overstate();
  overstate();
  expect(unwrap(await test.people.getAllSharedContacts('lines'))).toHaveLength(4);
  expect(test.clara.sent(key)).toHaveLength(2);
  test.failNext(key);
  expect((await test.people.getAllSharedContacts('lines')).isErr()).toBe(true);
});
