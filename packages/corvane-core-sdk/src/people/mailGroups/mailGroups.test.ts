import { ok } from 'corvane-err-utils';
import { MailGroupAuthority } from 'corvane-interface';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { at, settled, setUpPeopleTest } from '../testing/setUpPeopleTest.ts';

const test = setUpPeopleTest();
const address = at('planning');

// Before others, whose groups refresh in the background and would take the planned response.
it('reads applications in either form', async () => {
  const person = { id: '7', email: at('ben.larsen'), displayName: 'Ben', displayEmail: '' };
  const wire = { ...person, applyTime: 1000, clientExtraInfo: { isExit: '1' } };
  const expected = { ...person, applyToExit: true, applyTimestamp: 1000 };
  test.clara.interceptNext('MailGroupGetMailGroupInfo', async (send) => {
    const applyList: readonly object[] = [wire, expected];
    return ok(Object.assign(unwrap(await send()), { applyList }));
  });
  const info = await settled(test.people.getMailGroupInfoRM({ address }));
  expect(info.mailGroupInfo?.applyList).toEqual([expected, expected]);
});

it('lets a second account apply, and grows the open member list once the admin approves', async () => {
  const jonas = await test.connectJonas();
  const his = jonas.sdk.peopleSDK;
  const hisInfo = his.getMailGroupInfoRM({ address });
  expect((await settled(hisInfo)).mailGroupInfo).toMatchObject({ isAdmin: false, applyList: [] });
  unwrap(await his.applyMailGroupMember({ groupEmail: address, actionType: 'join' }));
  expect(hisInfo.value.mailGroupInfo?.applyList).toMatchObject([{ applyToExit: false }]);
  const decision = { mailGroupEmail: address, targetUserEmail: jonas.email, isExit: false };
  expect((await his.auditMailGroupMember({ ...decision, approve: true })).isErr()).toBe(true);

  const info = test.people.getMailGroupInfoRM({ address });
  const members = test.people.getMailGroupMembersRM({ address });
  await Promise.all([settled(info), settled(members)]);
  const { applyList } = unwrap(
    await test.people.auditMailGroupMember({ ...decision, approve: true }),
  );
  expect(applyList.map(({ displayName }) => displayName)).toEqual(['Erik Lund', 'Ben Larsen']);
  expect(info.value.mailGroupInfo).toMatchObject({ memberNumber: 6, applyList });
  await expect.poll(() => members.value.entries.at(-1)?.email).toBe(jonas.email);
});

it('keeps the membership when an update does not state it', async () => {
  const info = test.people.getMailGroupInfoRM({ address });
  await settled(info);
  const update = { address: address.toUpperCase(), memberNumber: 9, isMember: undefined };
  test.clara.sdk.eventBus.emit('MailGroupInfoUpdate', update);
  test.clara.sdk.eventBus.emit('MailGroupInfoUpdate', { address: at('all'), memberNumber: 1 });
  expect(info.value.mailGroupInfo).toMatchObject({ memberNumber: 9, isMember: true });
});

it('leaves a group alone that has the address already, when the request for another one is lost', async () => {
  const group = {
    mailGroupName: 'Tugs',
    mailGroupEmail: at('tugs'),
    authority: MailGroupAuthority.ALL,
    contactShare: true,
    newMemberNotice: false,
    memberExitNeedApprove: false,
    approverList: [],
    mailGroupWhiteList: [],
    needApprove: true,
    adminList: [test.clara.email, at('jonas.adeyemi')],
  };
  unwrap(await test.people.createMailGroup(group));
  const another = { ...group, needApprove: false, adminList: [test.clara.email] };
  const request = 'MailGroupCreateMailGroup';
  const { control } = test.clara.service;
  for (const lostLooks of [0, 0, 1, 3]) {
    const look = { request: 'MailGroupGetMailGroupInfo', failure: { status: 503 } } as const;
    if (lostLooks > 0) control.failNext({ ...look, times: lostLooks });
    control.failNext({ request, failure: { status: 503 } });
    expect((await test.people.createMailGroup(another)).isErr()).toBe(true);
  }
  const info = await settled(test.people.getMailGroupInfoRM({ address: at('tugs') }));
  expect(info.mailGroupInfo).toMatchObject({ needApprove: true });
});

it.each([
  ['the web-mail server', 'false'],
  ['the gateway', 'true'],
])('creates a group over %s, fills it and changes its settings', async (_, isOn) => {
  const graySwitches = { gray_enable_mail_group_info_open_api: isOn };
  test.clara.service.control.setPolicy({ email: test.clara.email, graySwitches });
  const managed = test.people.getManageMailGroupListRM();
  await settled(managed);
  const mailGroupEmail = at('tugs');
  const search = () => test.people.getSearchMailGroupListRM('tugs');
  expect((await settled(search())).entries).toEqual([]);
  const listed = () => managed.value.entries.find(({ email }) => email === mailGroupEmail);
  const settings = {
    mailGroupName: 'Tugs',
    mailGroupEmail,
    authority: MailGroupAuthority.WIHTELIST,
    needApprove: false,
    newMemberNotice: false,
    contactShare: true,
    memberExitNeedApprove: false,
    mailGroupWhiteList: [at('mei.tanaka')],
    approverList: [],
    adminList: [test.clara.email],
  };
  unwrap(await test.people.createMailGroup(settings));
  expect((await test.people.createMailGroup(settings)).isErr()).toBe(true);
  await expect.poll(() => listed()?.memberNumber).toBe(0);
  await expect.poll(() => search().value.entries).toHaveLength(1);

  const info = test.people.getMailGroupInfoRM({ address: mailGroupEmail });
  const members = test.people.getMailGroupMembersRM({ address: mailGroupEmail });
  const memberEmails = [at('erik.lund'), at('leo.marchetti')];
  unwrap(await test.people.addMailGroupMembers({ mailGroupEmail, memberEmails }));
  const file = new File(['email\nguest@x.example'], 'members.csv');
  unwrap(await test.people.importMembers({ id: listed()?.id ?? '', file }));
  await expect
    .poll(() => [
      members.value.total,
      info.value.mailGroupInfo?.memberNumber,
      listed()?.memberNumber,
    ])
    .toEqual([3, 3, 3]);

  unwrap(await test.people.updateMailGroupSettings({ ...settings, mailGroupName: 'Tugboats' }));
  expect(info.value.mailGroupInfo?.displayName).toBe('Tugboats');
  await expect.poll(() => listed()?.displayName).toBe('Tugboats');
  const allowed = await settled(test.people.getMailGroupWhiteListRM(mailGroupEmail));
  expect(allowed.dataList).toEqual([{ displayEmail: at('mei.tanaka'), displayName: 'Mei Tanaka' }]);
});

it('follows the user out of a group and out of its administrators', async () => {
  const info = test.people.getMailGroupInfoRM({ address });
  const { mailGroupInfo: group } = await settled(info);
  expect(group).toMatchObject({ isAdmin: true, isMember: true });
  const memberEmails = [test.clara.email];
  unwrap(await test.people.removeMailGroupMembers({ mailGroupEmail: address, memberEmails }));
  await expect.poll(() => info.value.mailGroupInfo?.isMember).toBe(false);

  const settings = {
    mailGroupName: group?.displayName ?? '',
    mailGroupEmail: address,
    authority: MailGroupAuthority.ALL,
    needApprove: false,
    newMemberNotice: false,
    contactShare: true,
    memberExitNeedApprove: false,
    mailGroupWhiteList: [],
    approverList: [],
    adminList: [at('mei.tanaka')],
  };
  unwrap(await test.people.updateMailGroupSettings(settings));
  await expect.poll(() => info.value.mailGroupInfo?.isAdmin).toBe(false);
});

it('refuses an oversized member file without sending it', async () => {
  const file = new File([new Uint8Array(2 * 1024 * 1024 + 1)], 'members.csv');
  expect((await test.people.importMembers({ id: '1', file })).value).toMatchObject({
    code: 'CONTACT_MAIL_GROUP_MEMBERS_IMPORT_FAILED_FILE_TOO_LARGE',
  });
  expect(test.clara.sent('MailGroupImportMailGroupMembers')).toEqual([]);
});
