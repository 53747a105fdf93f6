import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { ContactsSystemFolderIds } from '../constants.ts';
import { at, settled, setUpPeopleTest } from '../testing/setUpPeopleTest.ts';

const { UnGrouped } = ContactsSystemFolderIds;
const test = setUpPeopleTest();
const names = () => test.people.getContactsFoldersRM().value.dataList.map(({ name }) => name);

it('lists the folders without the starred one, and follows creation, renaming and removal', async () => {
  const folders = test.people.getContactsFoldersRM();
  const { dataList } = await settled(folders);
  expect(dataList.map(({ id }) => id)).not.toContain('100000003');
  expect(dataList.filter(({ canShare }) => !canShare).map(({ id }) => id)).toEqual([
    '100000004',
    '100000000',
  ]);

  const blank = await test.people.createContactFolder({ folderName: '  ' });
  expect(blank.value).toMatchObject({ code: 'PEOPLE_CONTACT_FOLDER_NAME_EMPTY' });
  const { id } = unwrap(await test.people.createContactFolder({ folderName: ' Pilots ' }));
  expect(names().at(-1)).toBe('Pilots');
  unwrap(await folders.updateContactFolder({ id, name: ' Tugs ' }));
  expect((await folders.updateContactFolder({ id, name: 'Carriers' })).isErr()).toBe(true);
  expect(names().at(-1)).toBe('Tugs');
  unwrap(await test.people.removeContactFolder({ folderId: id }));
  expect(names()).not.toContain('Tugs');
});

it('shows the contacts of a removed folder among the ungrouped ones', async () => {
  const folders = test.people.getContactsFoldersRM();
  const { id } = unwrap(await test.people.createContactFolder({ folderName: 'Pilots' }));
  const basicInfo = { name: 'Nils', email: 'nils@tugs.example' };
  const { contactId } = unwrap(await test.people.saveContact({ basicInfo, tagIds: [id] }));
  const ungrouped = test.people.getContactListRM({ contactListId: UnGrouped });
  const info = test.people.getContactInfoRM({ contactInfoId: contactId });
  const { total = 0 } = await settled(ungrouped);
  expect((await settled(info)).data?.tagIdList).toEqual([id]);

  unwrap(await test.people.removeContactFolder({ folderId: id }));
  const shownTotal = () => folders.value.dataList.find((folder) => folder.id === UnGrouped)?.total;
  await expect.poll(() => [ungrouped.value.total, shownTotal()]).toEqual([total + 1, total + 1]);
  await expect.poll(() => info.value.data?.tagIdList).toEqual([UnGrouped]);
});

it('keeps a folder that was created while an older load was under way', async () => {
  const folders = test.people.getContactsFoldersRM();
  await settled(folders);
  const held = test.clara.holdNext('ContactsQueryContactsFolders');
  const older = folders.reload({ isSilence: true });
  await held.handled;
  unwrap(await test.people.createContactFolder({ folderName: 'Pilots' }));
  held.release();
  await older;
  expect(names()).toContain('Pilots');
});

it('lists all folders once one is created after a failed load', async () => {
  test.failNext('ContactsQueryContactsFolders');
  expect((await settled(test.people.getContactsFoldersRM())).error).toBeDefined();
  unwrap(await test.people.createContactFolder({ folderName: 'Pilots' }));
  await expect.poll(names).toEqual(expect.arrayContaining(['Carriers', 'Pilots']));
});

it('grants access by sharing, reports whom the service refuses, and revokes it', async () => {
  const jonas = await test.connectJonas();
  const his = jonas.sdk.peopleSDK;
  const { dataList } = await settled(test.people.getContactsFoldersRM());
  const folderId = dataList.find(({ name }) => name === 'Carriers')?.id ?? '';
  const share = (emails: string[], permission: string) =>
    test.people.changeContactFolderShareTo({ folderId, emails, permission });
  const accept = () =>
    his.acceptContactFoldeShare({ owner: test.clara.email, storageTagId: folderId });
  expect((await accept()).isErr()).toBe(true);

  const partial = await share([jonas.email, at('mei.tanaka'), at('victor.hale')], 'read');
  expect(partial.value).toMatchObject({
    code: 'PEOPLE_CHANGE_FOLDER_SHARE_TO_PARTIAL_FAILED',
    failedEmails: [at('victor.hale')],
  });
  const shared = test.people.getContactsFoldersRM().value.dataList.find((f) => f.id === folderId);
  expect(shared?.shareACLList.map(({ name }) => name)).toEqual(['Jonas Adeyemi', 'Mei Tanaka']);
  const offered = await his.searchAuthorizedSharedContactsFolderList({
    userEmail: test.clara.email,
  });
  expect(unwrap(offered).map(({ name }) => name)).toEqual(['Carriers', 'Contractors']);

  const { id: contactListId } = unwrap(await accept());
  const list = his.getContactListRM({ contactListId });
  await expect.poll(() => list.value).toMatchObject({ total: 4, accessPermission: 'read' });
  const add = () =>
    his.saveContact({
      basicInfo: { name: 'Tug', email: 'tug@x.example' },
      tagIds: [contactListId],
    });
  expect((await add()).value).toMatchObject({ code: 'contact.readOnly' });
  unwrap(await share([jonas.email], 'read-write'));
  unwrap(await add());
  const { entries } = unwrap(await test.people.getAllContactList({ contactListId: folderId }));
  expect(entries).toHaveLength(5);

  unwrap(await share([jonas.email], '-'));
  expect((await his.getAllContactList({ contactListId })).isErr()).toBe(true);
  const contact = his.getContactInfoRM({ contactInfoId: entries[0]?.id ?? '' });
  expect((await settled(contact)).data).toBeUndefined();
});

it('reports every address as failed when the share request fails', async () => {
  test.failNext('ContactsChangeContactFolderShareTo');
  const emails = [at('mei.tanaka')];
  const change = { folderId: '1', emails, permission: 'read' };
  expect((await test.people.changeContactFolderShareTo(change)).value).toMatchObject({
    failedEmails: emails,
  });
});
