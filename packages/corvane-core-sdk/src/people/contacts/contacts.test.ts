/*
 * Exercises saving, starring, listing, removing, importing and exporting contacts through
 * `test.people` while the service behind it is made to fail, stall or answer with nothing. Many
 * tests open a reactive model, change contacts through the SDK and then read the model again,
 * polling where the update may arrive later. Totals are compared with a count taken beforehand,
 * because the folders already hold contacts. Failures queued with `failNext` and stalls queued
 * with `holdNext` hit upcoming requests, so each has to be set up right before the call it is
 * meant for.
 */
import { err, GlobalErrCode } from 'corvane-err-utils';
import { ContactExtraFieldNames } from 'corvane-interface';
import { convertToEnvironmentRelatedFileType } from 'corvane-request-routes';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import type { CreationForm } from '../../base/CreationGuard.ts';
import { ContactsSystemFolderIds } from '../constants.ts';
import { getBasicInfo } from '../detail/peopleDetail.ts';
import { at, settled, setUpPeopleTest } from '../testing/setUpPeopleTest.ts';
import type { ContactImportParams } from './contactTransfer.ts';

const { Friends, AllMailContacts } = ContactsSystemFolderIds;
const test = setUpPeopleTest();
/**
 * The capitals matter: the first test stars the lower-case form of this address and still expects
 * `isVip` on the model opened with this spelling.
 */
const email = 'Nils@Tugs.example';
const nils = { basicInfo: { email, name: 'Nils Berg' }, tagIds: [Friends] };
/**
 * Gives undefined, not 0, as long as the folder isn't in the loaded list, so a poll on it keeps
 * waiting until the folders have arrived.
 */
const totalOf = (folderId: string) =>
  test.people.getContactsFoldersRM().value.dataList.find(({ id }) => id === folderId)?.total;

// The three models are opened before the contact exists, so everything they show later has to
// reach them through change events and not through a first load.
it('lets the folder count, the list and the open details follow a saved, starred and removed contact', async () => {
  const list = test.people.getContactListRM({ contactListId: Friends });
  const info = test.people.getContactInfoRM({ contactInfoId: email });
  const detail = test.people.getPeopleDetailRMByEmail({ email, scopes: ['contact', 'user'] });
  expect((await settled(detail)).contactInfoRes?.value).toMatchObject({
    code: 'PEOPLE_GET_CONTACT_DETAIL_BY_EMAIL_NOT_FOUND',
  });

  // The birthday goes in as a number and is expected back as the string '19800102'.
  const extraFields = { note: 'Tugs', birthday: 19800102, unknown: 'x', title: undefined };
  const { contactId } = unwrap(await test.people.saveContact({ ...nils, extraFields }));
  unwrap(await test.people.addVipContact({ emails: [email.toLowerCase()] }));
  // Friends starts with one contact, so the saved one makes two in the list as well as in the
  // folder count. The removal at the end brings both back to 1.
  await expect.poll(() => [list.value.entries.length, totalOf(Friends)]).toEqual([2, 2]);
  await expect.poll(() => getBasicInfo(detail.value)?.displayName).toBe('Nils Berg');
  await expect
    .poll(() => info.value)
    .toMatchObject({
      isVip: true,
      data: { contactId, otherInfo: { note: 'Tugs', birthday: '19800102' } },
    });

  // Contacts and stars belong to one user: Jonas asks for the same address and gets neither the
  // star nor a contact id.
  const his = (await test.connectJonas()).sdk.peopleSDK;
  const seenByJonas = await settled(his.getContactInfoRM({ contactInfoId: email }));
  expect([seenByJonas.isVip, seenByJonas.data?.contactId]).toEqual([false, undefined]);

  // The list total is read without polling, so the list has to drop the contact by the time the
  // removal resolves. The folder count may follow later and is polled.
  unwrap(await test.people.removePersonalContacts({ contactIds: [contactId] }));
  expect(list.value.total).toBe(1);
  await expect.poll(() => totalOf(Friends)).toBe(1);
});

// The empty address is the harder case, since the contact can then only be recognised by its other
// fields.
it.each([email, ''])(
  'does not create a contact twice whose response got lost (%j)',
  async (email) => {
    const list = test.people.getContactListRM({ contactListId: Friends });
    const before = (await settled(list)).total ?? 0;
    const basicInfo = { email, name: 'Nils Berg', lastName: 'Berg' };
    const contact = { basicInfo, extraFields: { note: 'Tugs', title: 'Pilot' }, tagIds: [Friends] };
    // A contact with the same name and address but another note. It must not be taken for the one
    // whose response gets lost next, or the total would end up one short.
    unwrap(await test.people.saveContact({ ...contact, extraFields: { note: 'Another Nils' } }));
    const { control } = test.clara.service;
    control.failNext({ request: 'ContactsSaveContact', failure: 'gatewayTimeout' });
    // The form object ties attempts together: the SDK remembers in it what it has sent, so the
    // same object has to be passed to both saves.
    const form = {};
    expect((await test.people.saveContact(contact, form)).isErr()).toBe(true);
    // The user edits the note between the attempts. The retry has to change the contact that was
    // stored by the first attempt, which gives before + 2: the other Nils and this one.
    const changed = { ...contact, extraFields: { note: 'Two tugs' } };
    unwrap(await test.people.saveContact(changed, form));
    await list.reload();
    expect(list.value.total).toBe(before + 2);
    // Without the form this is a new request, so an equal contact is created on purpose and the
    // total rises to before + 3.
    unwrap(await test.people.saveContact(contact));
    await list.reload();
    expect(list.value.total).toBe(before + 3);
  },
);

it('saves a batch once although its response got lost, and again when asked again', async () => {
  const list = test.people.getContactListRM({ contactListId: Friends });
  const before = (await settled(list)).total ?? 0;
  // One contact has only a name and the other only an address, so neither field alone is enough to
  // find a batch again.
  const contactsDataList = [
    { basicInfo: { email: '', name: 'Harbour office' }, tagIds: [Friends] },
    { basicInfo: { email: at('tugs'), name: '' }, tagIds: [Friends] },
  ];
  const save = () => test.people.batchSaveContacts({ contactsDataList });
  const { control } = test.clara.service;
  const request = 'ContactsBatchSaveContact';
  // Each row holds the failure, whether the save still succeeds, and the total added since the
  // start. The rows build on each other, so their order counts: badGateway stores two and
  // recovers, 503 stores nothing and leaves 2, gatewayTimeout stores two more but reports an
  // error.
  const cases = [
    ['badGateway', true, 2],
    // The equal ones from before aren't taken for those that never arrived.
    [{ status: 503 }, false, 2],
    ['gatewayTimeout', false, 4],
  ] as const;
  for (const [failure, isOk, added] of cases) {
    control.failNext({ request, failure });
    expect((await save()).isOk()).toBe(isOk);
    await list.reload();
    expect(list.value.total).toBe(before + added);
  }
  // The two contacts stored by the timed-out attempt are taken as the result of this one, so the
  // total stays at before + 4 and doesn't reach before + 6.
  unwrap(await save());
  await list.reload();
  expect(list.value.total).toBe(before + 4);
});

it('keeps a name in which the user has noted another address', async () => {
  // The name contains an address that differs from the contact's own, so code that strips or
  // replaces addresses in names would show up here.
  const basicInfo = { email: at('bob'), name: `Bob (${at('home')})` };
  unwrap(await test.people.saveContact({ basicInfo, tagIds: [Friends] }));
  const list = test.people.getContactListRM({ contactListId: Friends });
  await list.reload();
  // Searching the serialized list works because this name has no quotes or backslashes that JSON
  // would escape.
  expect(JSON.stringify(list.value)).toContain(basicInfo.name);
});

// The first contact is saved a second time into a folder of more than 700. Only one list request
// may go out for it, however many pages the folder has.
it('saves a batch into a large folder without listing all of it', async () => {
  const contactsDataList = Array.from({ length: 700 }, (_, index) => ({
    basicInfo: { email: at(`tug${index}`), name: '' },
    tagIds: [Friends],
  }));
  unwrap(await test.people.batchSaveContacts({ contactsDataList }));
  // Counted as a difference, because saving the 700 may itself have sent list requests.
  const before = test.clara.sent('ContactsQueryContactList').length;
  unwrap(await test.people.batchSaveContacts({ contactsDataList: contactsDataList.slice(0, 1) }));
  expect(test.clara.sent('ContactsQueryContactList').length - before).toBe(1);
});

it('saves contacts although the service never tells their ids', async () => {
  const list = test.people.getContactListRM({ contactListId: Friends });
  const before = (await settled(list)).total ?? 0;
  const request = 'ContactsSaveContact';
  // Nine empty answers are more than the two saves below, which leaves room for repeated requests
  // without a normal answer slipping in.
  test.clara.service.control.failNext({ request, failure: 'emptyResponse', times: 9 });
  const { contactId: id } = unwrap(await test.people.saveContact(nils));
  // Saves under the id from the first call. The total of before + 1 shows that this changed the
  // existing contact and didn't add a second one.
  unwrap(await test.people.saveContact({ ...nils, id, basicInfo: { email, name: 'Nils Ek' } }));
  await list.reload();
  expect(list.value.total).toBe(before + 1);
});

// A 413 is a clear refusal, unlike a timeout, so nothing can have been stored and searching the
// folder would be wasted. No list may be opened in this test, since that would send the very
// request that is expected to be absent.
it('looks for no contact that the service has refused', async () => {
  const { clara, people } = test;
  clara.service.control.failNext({ request: 'ContactsSaveContact', failure: { status: 413 } });
  expect((await people.saveContact(nils)).isErr()).toBe(true);
  expect(clara.sent('ContactsQueryContactList')).toEqual([]);
});

it('backs up with its form what it sends, until the service has refused it', async () => {
  const backups: CreationForm['sent'][] = [];
  // Stores the `sent` array itself, not a copy. The two expected backups differ only if the SDK
  // replaces that array; emptying it in place would change the first backup too.
  const form: CreationForm = { backUp: async () => backups.push(form.sent) };
  const failure = { body: { errorCode: 'CONTACTS_FULL' } };
  test.clara.service.control.failNext({ request: 'ContactsSaveContact', failure });
  expect((await test.people.saveContact(nils, form)).isErr()).toBe(true);
  // One backup is made with the contact in it and a second, empty one after the error code, so a
  // restored form won't look for a contact that was refused.
  expect(backups).toEqual([[expect.objectContaining({ email })], []]);
});

it('keeps a contact whose response got lost when another one gets the same email address', async () => {
  const list = test.people.getContactListRM({ contactListId: Friends });
  const before = (await settled(list)).total ?? 0;
  test.clara.service.control.failNext({
    request: 'ContactsSaveContact',
    failure: 'gatewayTimeout',
  });
  expect((await test.people.saveContact(nils)).isErr()).toBe(true);
  // Same address but another name, and no form to link the two saves, so both contacts have to
  // remain: before + 2.
  unwrap(await test.people.saveContact({ ...nils, basicInfo: { email, name: 'Ida Berg' } }));
  await list.reload();
  expect(list.value.total).toBe(before + 2);
});

it('changes the contact whose response got lost, when its form is saved again with another name', async () => {
  const list = test.people.getContactListRM({ contactListId: Friends });
  const before = (await settled(list)).total ?? 0;
  const { control } = test.clara.service;
  const form = {};
  // The optional `form` hides the outer one. Calling `save` without it stands for a fresh form.
  const save = (name: string, form?: CreationForm) =>
    test.people.saveContact(
      { basicInfo: { email: '', name, lastName: name }, extraFields: {}, tagIds: [Friends] },
      form,
    );
  // Both attempts lose their response, and the name grows in between as if the user went on
  // typing. With no address and a changing name, only the form links the three saves.
  for (const name of ['Nils', 'Nils Ber']) {
    control.failNext({ request: 'ContactsSaveContact', failure: 'gatewayTimeout' });
    expect((await save(name, form)).isErr()).toBe(true);
  }
  unwrap(await save('Nils Berg', form));
  // A save without the form has to create its own contact. One contact from the three linked saves
  // plus this one makes before + 2.
  unwrap(await save('Nils Holm'));
  await list.reload();
  expect(list.value.total).toBe(before + 2);
});

it('loads a contact once more when it changes during a load', async () => {
  const { contactId: id } = unwrap(await test.people.saveContact(nils));
  const held = test.clara.holdNext('ContactsGetContactDetail');
  const info = test.people.getContactInfoRM({ contactInfoId: id });
  // Waits until the service has dealt with the request, so that the held answer still carries the
  // old name. Saving earlier could put the new name into it and the test would prove nothing.
  await held.handled;
  unwrap(await test.people.saveContact({ ...nils, id, basicInfo: { email, name: 'Nils Ek' } }));
  // Asked for while the first load is still open. The request must not be swallowed by that load,
  // or the model would settle on 'Nils Berg'.
  info.reload();
  held.release();
  expect((await settled(info)).data?.baseInfo.displayName).toBe('Nils Ek');
});

it('has what was saved of a contact at once, for a form that opens next', async () => {
  const { contactId: id } = unwrap(await test.people.saveContact(nils));
  const info = test.people.getContactInfoRM({ contactInfoId: id });
  await settled(info);
  const basicInfo = { email, name: 'Nils Ek', lastName: 'Ek' };
  unwrap(await test.people.saveContact({ ...nils, id, basicInfo, extraFields: { note: 'Moved' } }));
  // Read directly after the save, without polling: a form opening now must not start from the old
  // values.
  const { baseInfo, otherInfo } = info.value.data ?? {};
  expect(baseInfo).toMatchObject({ displayName: 'Nils Ek', lastName: 'Ek' });
  expect(otherInfo).toEqual({ note: 'Moved' });
});

it('takes an overlong local part for an email address, and retries a failed contact on lookup', async () => {
  // 70 characters are more than the 64 that mail standards allow before the @, yet the id has to
  // be looked up as an address.
  const contactInfoId = at('x'.repeat(70));
  test.failNext('ContactsGetContactInfoByEmailAddress');
  const info = test.people.getContactInfoRM({ contactInfoId });
  expect((await settled(info)).error).toBeDefined();
  // The second lookup returns the same model and restarts its failed load by itself, which is why
  // the next line finds data without a call to `reload`.
  expect(test.people.getContactInfoRM({ contactInfoId })).toBe(info);
  expect((await settled(info)).data?.baseInfo.id).toBe(contactInfoId);
});

it('pages through a folder, ignores an overtaken page, and keeps the list when a reload fails', async () => {
  // 44 contacts and the one already in Friends make 45, which is read as pages of 20, 20 and 5.
  const contactsDataList = Array.from({ length: 44 }, (_, index) => ({
    basicInfo: { email: `c${index}@x.example`, name: `C ${index}` },
    tagIds: [Friends],
  }));
  unwrap(await test.people.batchSaveContacts({ contactsDataList }));
  const list = test.people.getContactListRM({ contactListId: Friends });
  const state = () => [list.value.entries.length, list.value.hasMore];
  await settled(list);

  const held = test.clara.holdNext('ContactsQueryContactList');
  // The next page is held back while a reload finishes. Appending it afterwards would give 40
  // entries, but the state has to stay at the 20 of the reload.
  const overtaken = list.loadMore();
  await held.handled;
  await list.reload();
  held.release();
  await overtaken;
  expect(state()).toEqual([20, true]);
  await list.loadMore();
  await list.loadMore();
  expect(state()).toEqual([45, false]);

  // Queued before the save, since the save itself makes the list reload. That reload fails, and
  // the 45 loaded entries have to survive next to the error.
  test.failNext('ContactsQueryContactList');
  unwrap(await test.people.saveContact({ ...nils, basicInfo: { email, name: 'Aaron' } }));
  await settled(list);
  expect([...state(), Boolean(list.value.error)]).toEqual([45, false, true]);

  const sentCount = () => test.clara.sent('ContactsQueryContactList').length;
  const before = sentCount();
  // There is no further page, so `loadMore` makes up for the failed reload instead. It fetches all
  // 46 entries in one request and doesn't fall back to the first 20.
  await list.loadMore();
  expect([...state(), sentCount() - before]).toEqual([46, false, 1]);
  expect(list.value.entries[0]?.displayName).toBe('Aaron');
});

it('does not bring a removed contact back when a reload fails', async () => {
  const list = test.people.getContactListRM({ contactListId: AllMailContacts });
  const { entries, total = 0 } = await settled(list);
  const removedId = entries[0]?.id ?? '';
  const held = test.clara.holdNext('ContactsQueryContactList');
  const overtaken = list.reload({ isSilence: true });
  // The held reload has to be under way before the failure is queued, so that the failure hits the
  // reload caused by the removal and not this one.
  await held.handled;
  test.failNext('ContactsQueryContactList');
  unwrap(await test.people.removePersonalContacts({ contactIds: [removedId] }));
  await settled(list);
  // The late answer was made before the removal and still contains the contact. Applying it would
  // bring the contact back.
  held.release();
  await overtaken;
  expect(list.value).toMatchObject({ total: total - 1, error: expect.anything() });
  expect(list.value.entries.map(({ id }) => id)).not.toContain(removedId);
});

it('names a saved contact in the open VIP and recent lists, and in the card of its address', async () => {
  const recent = test.people.getRecentRecipientListRM();
  const [recipient] = (await settled(recent)).entries;
  const address = recipient?.displayEmail ?? '';
  const vips = test.people.getVipContactListRM();
  const card = test.people.getContactInfoRM({ contactInfoId: address });
  // All models are loaded before anything changes, so the new name can't come from their first
  // load.
  await Promise.all([settled(vips), settled(card)]);
  unwrap(await test.people.addVipContact({ emails: [address] }));

  const basicInfo = { email: address, name: 'The harbour master' };
  unwrap(await test.people.batchSaveContacts({ contactsDataList: [{ basicInfo, tagIds: [] }] }));
  const names = () =>
    [recent, vips].map(
      ({ value }) => value.entries.find((one) => one.displayEmail === address)?.displayName,
    );
  await expect.poll(names).toEqual([basicInfo.name, basicInfo.name]);
  await expect.poll(() => card.value.data?.contactId).toBeDefined();
});

it('clears the recent recipients for good', async () => {
  // The open list empties at once through the event. `getAllRecentRecipientList` then builds a new
  // model and loads it, which shows that the service has forgotten the recipients too.
  const recent = test.people.getRecentRecipientListRM();
  expect((await settled(recent)).entries).not.toEqual([]);
  unwrap(await test.people.clearRecentRecipientList());
  expect(recent.value.entries).toEqual([]);
  expect(unwrap(await test.people.getAllRecentRecipientList())).toEqual([]);
});

/**
 * Resolves for failed imports as well, so callers have to look at `error` in the returned value.
 * Text is wrapped in a file without an extension, which leaves only the content to tell CSV from
 * vCard. Pass the same File again to repeat an import.
 */
async function runImport(content: string | File, options: Partial<ContactImportParams> = {}) {
  const file = content instanceof File ? content : new File([content], 'contacts');
  const task = test.people.importContacts({ file, groupId: Friends, ...options });
  await new Promise<void>((resolve) => task.onComplete(resolve));
  return task.value;
}

it('imports in batches and lists the contacts that failed', async () => {
  const list = test.people.getContactListRM({ contactListId: AllMailContacts });
  const before = (await settled(list)).total ?? 0;
  // The comma inside the quotes belongs to the name, so a plain split at commas would break these
  // rows.
  const rows = Array.from({ length: 150 }, (_, index) => `"Doe, ${index}",d${index}@x.example`);
  // 'Broken' has no valid address and 'Twice' repeats that of the first row. Both count as done,
  // giving 152, but only 150 contacts are added.
  const csv = ['Name,E-mail Address', 'Broken,nobody', ...rows, 'Twice,d0@x.example'].join('\n');
  const { total, done, taskResult } = await runImport(csv);
  expect([total, done]).toEqual([152, 152]);
  expect(taskResult.operateTaskResult?.failedItems.map(({ name }) => name)).toEqual([
    'Broken',
    'Twice',
  ]);
  await expect.poll(() => list.value.total).toBe(before + 150);
  expect((await runImport('just text')).error?.message).toContain('vCard');
});

it('imports each contact once, although responses get lost', async () => {
  const list = test.people.getContactListRM({ contactListId: AllMailContacts });
  const before = (await settled(list)).total ?? 0;
  const { control } = test.clara.service;
  const request = 'ContactsImportContacts';
  // The rows have a name but an empty address, so the service can't drop repeated ones by address
  // and a batch sent twice would show in the total.
  const csv = (count: number) =>
    ['Name,E-mail Address', ...Array.from({ length: count }, (_, index) => `Doe ${index},`)].join(
      '\n',
    );
  const whole = { total: 150, done: 150, isIncomplete: true };

  control.failNext({ request, failure: 'badGateway' });
  expect(await runImport(csv(150))).toMatchObject(whole);
  await expect.poll(() => list.value.total).toBe(before + 150);

  // Equal content in a new File counts as a new import. The retry passes the same File object and
  // only completes it, so both runs together add 150: before + 300.
  const file = new File([csv(150)], 'staff.csv');
  control.failNext({ request, failure: 'gatewayTimeout' });
  expect((await runImport(file)).error).toBeDefined();
  expect((await runImport(file)).error).toBeUndefined();
  await expect.poll(() => list.value.total).toBe(before + 300);

  // The lost response was the only one.
  control.failNext({ request, failure: 'badGateway' });
  expect(await runImport(csv(20))).toMatchObject({ done: 20, isIncomplete: true });
  await expect.poll(() => list.value.total).toBe(before + 320);
});

it('claims no success for an interrupted import that the service no longer knows', async () => {
  const { interceptNext, client } = test.clara;
  const rows = Array.from({ length: 500 }, (_, index) => `Doe ${index},`);
  const file = new File([['name,email', ...rows].join('\n')], 'staff.csv');
  // The first batch of 100 goes through. The second is answered with a timeout without being sent,
  // so the service never gets it and the import stops at 100 of 500.
  interceptNext('ContactsImportContacts', (send) => send());
  interceptNext('ContactsImportContacts', () =>
    err({ code: GlobalErrCode.REQUEST_TIMEOUT, reason: 'Too slow' }),
  );
  expect(await runImport(file)).toMatchObject({ done: 100, error: expect.anything() });
  const upload = { file: new File(['name,email\nIda,'], 'other.csv'), charset: 'utf-8' } as const;
  const info = unwrap(await convertToEnvironmentRelatedFileType(upload.file));
  const other = { ...upload, file: info, groupId: Friends, repeat: 'skip' } as const;
  // Prepares another import directly through the client, past the SDK, so that the service gives
  // up the interrupted one without the SDK noticing.
  unwrap(await client.request('ContactsPrepareImport', other));
  // Continuing the old import must fail with its 100 done and not pass for complete. Only the run
  // after that gets through all 500.
  expect(await runImport(file)).toMatchObject({ done: 100, error: expect.anything() });
  expect(await runImport(file)).toMatchObject({ done: 500, total: 500 });
  // More than one page holds.
  const all = unwrap(await test.people.getAllContactList({ contactListId: AllMailContacts }));
  expect(new Set(all.entries.map(({ id }) => id)).size).toBeGreaterThan(500);
});

it.each(['csv', 'vcf'] as const)('exports %s that imports to the same contact', async (format) => {
  // Fills each extra field with semicolon, quotes, comma, line break, backslash and non-ASCII
  // letters, which CSV has to quote or vCard has to escape.
  const extraFields = Object.fromEntries(
    Object.values(ContactExtraFieldNames).map((name) => [name, `${name}; "twö",\n三\\`]),
  );
  const names = { firstName: 'Nils', middleName: 'Ö;', lastName: 'Berg' };
  const basicInfo = { ...nils.basicInfo, ...names };
  const { contactId } = unwrap(await test.people.saveContact({ ...nils, basicInfo, extraFields }));
  // The export address is fetched with plain `fetch`, outside the SDK's client, so the request
  // needs its own token.
  const { accessToken } = test.clara.service.control.signIn({ email: test.clara.email });
  const exported = await fetch(test.people.getExportContactsUrl({ folderIds: [Friends], format }), {
    headers: { authorization: `Bearer ${accessToken}` },
  });
  // Removed after the export, so that what is loaded at the end can only come from the import.
  unwrap(await test.people.removePersonalContacts({ contactIds: [contactId] }));
  const text = await exported.text();
  const load = async (contactInfoId = '') =>
    (await settled(test.people.getContactInfoRM({ contactInfoId }))).data;

  // A file that was cut off has to be refused as a whole, before a single batch is sent.
  expect((await runImport(text.slice(0, -20))).error).toBeDefined();
  expect(test.clara.sent('ContactsImportContacts')).toEqual([]);

  await runImport(text);
  // Looks the contact up by address first, because the import gives it a new id, and then loads it
  // under that id.
  const data = await load((await load(email))?.contactId);
  expect(data?.baseInfo).toMatchObject({ displayName: 'Nils Berg', ...names });
  expect(data?.otherInfo).toEqual(extraFields);
});
