import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import type { CreationForm } from '../base/CreationGuard.ts';
import { at, settled, setUpPeopleTest } from '../people/testing/setUpPeopleTest.ts';

const test = setUpPeopleTest();
const group = { groupName: 'Tugs', groupEmail: at('tugs') };
const { groupEmail } = group;

it('lets the list, the members and the rights follow a group from creation to deletion', async () => {
  const { groupSDK } = test.clara.sdk;
  const jonas = await test.connectJonas();
  const list = groupSDK.getGroupListRM();
  const listedName = () => list.value.groupList.find(({ email }) => email === groupEmail)?.name;
  unwrap(await groupSDK.createGroup({ ...group, groupName: ' Tugboats ' }));
  await expect.poll(listedName).toBe('Tugboats');
  unwrap(await groupSDK.renameGroup({ groupEmail, groupNewName: 'Tugs' }));
  await expect.poll(listedName).toBe('Tugs');

  const info = groupSDK.getGroupInfoRM(groupEmail);
  const members = groupSDK.getGroupMemberListRM(group);
  // The members' event goes out first; its reload must not be the last one.
  test.clara.interceptNext('GroupSaveGroup', (send) => settled(info).then(send));
  const groupNewAdministratorsEmails = [jonas.email];
  unwrap(await groupSDK.updateGroupAdministratorList({ ...group, groupNewAdministratorsEmails }));
  await expect.poll(() => info.value.info).toEqual({ memberNumber: 2, isAdministrator: false });
  await expect.poll(() => members.value.groupMemberList.at(-1)?.name).toBe('Jonas Adeyemi');

  expect((await groupSDK.deleteGroup(group)).isErr()).toBe(true);
  unwrap(await groupSDK.exitGroupForMember(group));
  await expect.poll(listedName).toBeUndefined();
  unwrap(await jonas.sdk.groupSDK.deleteGroup(group));
});

it('is completed by the restored form of a client that ended before the members were added', async () => {
  const { groupSDK } = test.clara.sdk;
  const form: CreationForm = {};
  unwrap(await groupSDK.createGroup(group, form));
  const restored = { sent: JSON.parse(JSON.stringify(form.sent)) };
  unwrap(await groupSDK.createGroup(group, restored));
});

it("does not hand a deleted group's files to a new group with its address", async () => {
  const { groupSDK, driveSDK } = test.clara.sdk;
  const root = { owner: groupEmail, parentId: '/#user/' };
  unwrap(await groupSDK.createGroup(group));
  unwrap(await driveSDK.createNetDriveFolder({ ...root, folderName: 'Secrets' }));
  unwrap(await groupSDK.deleteGroup(group));
  unwrap(await groupSDK.createGroup(group));
  const list = driveSDK.getNetDriveFileListRM({ ...root, driveType: 'NetDisk' });
  expect(await settled(list)).toMatchObject({ total: 0 });
});

it('stays in a group when handing it over or leaving fails', async () => {
  const { groupSDK } = test.clara.sdk;
  unwrap(await groupSDK.createGroup(group));
  const handOver = { ...group, groupNewAdministratorsEmails: [at('mei.tanaka')] };
  test.failNext('GroupSaveGroup');
  expect((await groupSDK.exitGroupForAdministrator(handOver)).isErr()).toBe(true);
  expect(test.clara.sent('GroupExitGroupForMember')).toEqual([]);

  const info = groupSDK.getGroupInfoRM(groupEmail);
  await expect.poll(() => info.value.info?.isAdministrator).toBe(true);
  test.failNext('GroupExitGroupForMember');
  expect((await groupSDK.exitGroupForAdministrator(handOver)).isErr()).toBe(true);
  await expect.poll(() => info.value.info?.isAdministrator).toBe(false);
  unwrap(await groupSDK.exitGroupForMember(group));
});

it('replaces an info model whose load failed', async () => {
  const lookUp = () => test.clara.sdk.groupSDK.getGroupInfoRM(at('quay4'));
  test.failNext('GroupGetGroupInfo');
  const failed = lookUp();
  expect(lookUp()).toBe(failed);
  await settled(failed);
  expect((await settled(lookUp())).info).toEqual({ memberNumber: 3, isAdministrator: true });
});
