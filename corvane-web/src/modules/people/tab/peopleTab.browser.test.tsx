/*
 * Exercises the People tab of the web app in a real browser, from keyboard use and focus to
 * saving, sharing, deleting and importing contacts. A test opens the tab on a route with
 * openPeople, acts through the shared locators for tree nodes, list rows, buttons and fields, and
 * then checks the page, the route state or what the backend has stored. The backend control holds,
 * releases or fails a named request, so that a step falls exactly between a request and its
 * answer. Control has to be set before the click that sends the request. Passing the same backend
 * to a second openPeople stands for reopening the app, and whenFormsKept has to be awaited before
 * the page is closed, or the form may not be stored yet.
 */
import {
  ContactFolderPermission,
  ContactsSystemFolderIds,
  NumericBoolean,
} from 'corvane-interface';
import { colleagueEmail, connectTestBackend, sampleEmail, unwrap } from 'corvane-testing/browser';
import {
  chooseFile,
  endDuring,
  findAccessibilityFaults,
  whenFormsKept,
} from 'corvane-testing/feature';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { convertFormValuesToSaveContactParams } from '../contacts/contactFormValues.ts';
import {
  button,
  field,
  heading,
  menuItem,
  node,
  openPeople,
  pickPeople,
  refusal,
  row,
  see,
} from '../testing/peopleTab.ts';

// The department is added before the tab opens, so the tree already contains it when it loads. Its
// 500 people force the list to load in pages while it is scrolled.
it('browses the directory by keyboard and pages through a large department', async () => {
  const backend = await connectTestBackend({ accounts: [sampleEmail] });
  await backend.control.addDepartment({ name: 'Seasonal', size: 500 });
  const { sdk, getState } = await openPeople('navType=vip-contacts', { backend });
  await node('Organisation').click();
  await node('Seasonal').click();
  const list = page.getByRole('list', { name: 'Seasonal' });
  await expect.element(list).toBeVisible();

  // The element that scrolls lies around the list, so it is looked up from the list outwards.
  // Focusing it is expected to pass the focus on to the first row.
  const scroller = list.element().closest<HTMLElement>('[data-virtuoso-scroller]');
  scroller?.focus();
  // A screen reader would only read the list's title.
  expect(document.activeElement).toBe(list.element().querySelector('[data-row]'));
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await see('Employee no.');
  expect(await findAccessibilityFaults()).toEqual([]);
  const person = getState();
  expect(person).toMatchObject({ accountId: sdk.accountId, navType: 'directory' });

  // After End the scroller itself is expected to hold the focus, not a row.
  await userEvent.keyboard('{End}');
  expect(scroller).toHaveFocus();
  // Each poll scrolls to the bottom as it is at that moment, which moves down whenever another
  // page has loaded, and returns the index of the last row in the DOM. Indexes start at 0, so the
  // 500 people end at '499'.
  const scrollToEnd = () => {
    scroller?.scrollTo({ top: scroller.scrollHeight });
    return list.element().lastElementChild?.getAttribute('data-index');
  };
  await expect.poll(scrollToEnd, { timeout: 120_000 }).toBe('499');
  // All 500 people can be reached by now, yet only the rows around the visible part may be in the
  // DOM. A list that rendered every row would have 500 children here.
  expect(list.element().children.length).toBeLessThan(40);
  // 25 pages, one after another, take more than a minute on a busy machine.
}, 240_000);

it('reaches the tree with Shift+Tab, past the buttons of a row under the pointer', async () => {
  await openPeople('navType=contacts');
  await node('My contacts').hover();
  await page.getByRole('searchbox', { name: /^Search by name/ }).click();
  // The click in the search field has moved the pointer away, so the row is hovered again to bring
  // out its buttons before the focus moves backwards.
  await node('My contacts').hover();
  // Two steps back from the search field lead to "Manage contacts" and a third to the tree node.
  // If the buttons of the hovered row were tab stops, the third step would land on one of them.
  await userEvent.keyboard('{Shift>}{Tab}{Tab}{/Shift}');
  await expect.element(button('Manage contacts')).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(node('My contacts')).toHaveFocus();
  await userEvent.keyboard('{ArrowUp}');
  await expect.element(node('VIP contacts')).toHaveFocus();
});

it('keeps the rows below the contact folders in their place while these load', async () => {
  const request = 'ContactsQueryContactsFolders';
  /** Rows have their height from the first frame that shows them. */
  const getTop = async () => {
    // Callbacks of requestAnimationFrame run before their frame is painted. Waiting for a second
    // one means that the first frame has been laid out and shown before the position is read.
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
    return node('Organisation').element().getBoundingClientRect().top;
  };
  const { backend, close } = await openPeople('navType=vip-contacts');
  await expect.element(node('Carriers')).toBeVisible();
  // The page keeps the height of the folders once they are laid out.
  await expect.poll(() => Object.keys(localStorage).join()).toContain('["contacts-nav-tree"');
  // This is the position with the folders loaded, against which both later measurements are
  // compared.
  const top = await getTop();
  close();
  // The hold has to be in place before the tab opens again, since the folders are requested during
  // opening.
  await backend.control.hold({ request });
  await openPeople('navType=vip-contacts', { backend });
  await expect.element(node('Organisation')).toBeVisible();
  // The null shows that the folders are still missing at this moment, so the equal position can
  // only come from space reserved for them. Without that check, a fast answer would let the test
  // pass for nothing.
  expect([await getTop(), node('Carriers').query()]).toEqual([top, null]);
  await backend.control.release({ request });
  await expect.element(node('Carriers')).toBeVisible();
  expect(await getTop()).toBe(top);
});

it('stays on the account that the route names', async () => {
  const { sdk, getState } = await openPeople('navType=contacts', {
    accounts: [sampleEmail, colleagueEmail],
  });
  // Waits for a contact of the first account, so that the switch starts from a loaded list.
  await expect.element(row('Greta Halvorsen')).toBeVisible();
  await page.getByRole('combobox', { name: 'Account' }).click();
  await page.getByTitle(colleagueEmail).last().click();
  await node('Hauliers').click();
  await row('Moira Kerr').click();
  await button('Edit').click();
  await expect.element(field('First name')).toHaveValue('Moira');
  // The check for a string comes first because the negative check below would also pass if the
  // state had no accountId at all.
  expect(getState()).toMatchObject({ accountId: expect.any(String), extraInfo: 'edit' });
  expect(getState()).not.toMatchObject({ accountId: sdk.accountId });
});

// Each entry names a tree node, the request that loads its list and a person or group that is
// visible once loading succeeds. The const assertion keeps the request names as literal types
// instead of plain strings.
it.each([
  ['Carriers', 'ContactsQueryContactList', 'Omar Benali'],
  ['Recent recipients', 'ContactsGetRecentRecipientList', 'Jonas Adeyemi'],
  ['All mail groups', 'MailGroupGetOrganizationMailGroupList', 'Rowing club'],
] as const)('shows Retry when "%s" fails to load', async (name, request, entry) => {
  // The tab opens on another node, so the list under test is first requested by the click below.
  // Opened directly, it could load before the failure is set up.
  const { backend } = await openPeople('navType=vip-contacts');
  // Only the next request fails, so the one that Retry sends gets a normal answer.
  await backend.control.failNext({ request, failure: refusal });
  await node(name).click();
  await button('Retry').click();
  await expect.element(row(entry)).toBeVisible();
});

it('searches each address book, and clears the recent recipients', async () => {
  await openPeople('navType=directory');
  const search = page.getByRole('region', { name: 'People' }).getByRole('searchbox');
  await search.fill('Aisha');
  await expect.element(row('Aisha Karim')).toBeVisible();
  // The keys are pressed while the focus is still in the search field, so this also covers the way
  // from there into the results.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  await expect.element(heading('Aisha Karim')).toBeVisible();
  await node('Shared contacts').click();
  await search.fill('Holt');
  await row('Marianne Holt').click();
  await see('Port Office');

  await node('Recent recipients').click();
  await button('Clear the list').click();
  await see('The people you write to appear here.');
  // With the list empty there is nothing left to clear, so the button has to go as well.
  await expect.element(button('Clear the list')).not.toBeInTheDocument();
});

it('brings back a contact whose form ended without warning, until it is discarded', async () => {
  // Only the interval functions are replaced; timeouts stay real, so code that waits with them
  // goes on working. This has to precede openPeople, because an interval started earlier would be
  // a real one.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  // The hook also runs when a step fails, so the faked functions don't leak into the tests that
  // follow.
  onTestFinished(() => void vi.useRealTimers());
  const { backend, sdk, close } = await openPeople('navType=contacts');
  await button('New contact').click();
  await field('First name').fill('Ann');
  await field('Note').fill('Met at the harbour');
  // Typing and keeping are not simultaneous. Closing before both values have arrived could lose
  // the last one, and the test would then fail for the wrong reason.
  await whenFormsKept(sdk, [{ firstName: 'Ann', note: 'Met at the harbour' }]);
  close();

  const next = await openPeople('navType=contacts', { backend });
  await button('New contact').click();
  await expect.element(field('First name')).toHaveValue('Ann');
  await expect.element(field('Note')).toHaveValue('Met at the harbour');
  // Closing the page keeps the form, whereas discarding it is a decision of the user and has to
  // remove the kept copy, hence the empty list at the end.
  await button('Cancel').click();
  await button('Discard').click();
  await whenFormsKept(next.sdk, []);
});

it('refuses a contact whose address holds half an emoji', async () => {
  await openPeople('navType=contacts');
  await button('New contact').click();
  await field('Email').click();
  document.execCommand('insertText', false, 'zoe\ud83d@tugs.example');
  await button('Save').click();
  await expect.element(page.getByText('Enter a valid email address.')).toBeVisible();
});

it('has one contact after a sudden end while it was saved, whose form is changed and saved again', async () => {
  const first = await openPeople('navType=contacts');
  await button('New contact').click();
  await field('First name').fill('Zoe');
  await field('Email').fill('zoe@tugs.example');
  // The page ends while the save is under way. The backend still stores the contact, as the row
  // "Zoe" shows after reopening, but the form never learns of it and is kept.
  await endDuring(first, 'ContactsSaveContact', () => button('Save').click());

  const { sdk } = await openPeople('navType=contacts', { backend: first.backend });
  await expect.element(row('Zoe')).toBeVisible();
  await button('New contact').click();
  await expect.element(field('First name')).toHaveValue('Zoe');
  await field('First name').fill('Zoey');
  await button('Save').click();
  await expect.element(heading('Zoey')).toBeVisible();
  // The name "Zoe" also matches the row of "Zoey". One match therefore means that the second save
  // changed the stored contact; a save that created another would give two.
  await expect.poll(() => row('Zoe').elements()).toHaveLength(1);
  await whenFormsKept(sdk, []);
  // The next one is another.
  await button('New contact').click();
  // The kept form is gone by now, so this contact must not be tied to the earlier one. "Zoey" and
  // the new "Zoe" together make the two matches expected below.
  await field('First name').fill('Zoe');
  await button('Save').click();
  await expect.poll(() => row('Zoe').elements()).toHaveLength(2);
});

it('brings back only what was changed of a contact, next to what another device has saved', async () => {
  const { backend, sdk, close } = await openPeople('navType=contacts');
  // Builds the same contact with a different mobile number, so the number alone tells which of the
  // two saves a value comes from.
  const ann = (mobilePhone: string) =>
    convertFormValuesToSaveContactParams({
      name: 'Ann Lee',
      email: 'ann@lee.example',
      mobilePhone,
    });
  const { contactId } = unwrap(await sdk.peopleSDK.saveContact(ann('1')));
  await row('Ann Lee').click();
  await button('Edit').click();
  await field('Note').fill('Met at the harbour');
  // The kept copy has to hold the note alone. With all fields in it, reopening would put the old
  // mobile number over the newer one.
  await whenFormsKept(sdk, [{ note: 'Met at the harbour' }]);
  close();
  // The id turns this into a change of the same contact. It happens after the page has closed, so
  // the first page cannot take notice of it.
  unwrap(await sdk.peopleSDK.saveContact({ ...ann('2'), id: contactId }));

  await openPeople('navType=contacts', { backend });
  await row('Ann Lee').click();
  await button('Edit').click();
  await expect.element(field('Note')).toHaveValue('Met at the harbour');
  // The note comes from the kept form and '2' from the save made in between. A '1' would mean that
  // the form had brought back values the user never touched.
  await expect.element(field('Mobile')).toHaveValue('2');
});

it('adds a contact to the open folder, edits it and deletes it', async () => {
  const { backend } = await openPeople('navType=contacts');
  await button('New contact').click();
  // Saving the untouched form has to be refused, since a contact needs at least a name or an email
  // address.
  await button('Save').click();
  await see('Enter a name or an email address');
  await field('First name').fill('Ann');
  await field('Last name').fill('Lee');
  await field('Email').fill('ann@lee.example');
  await page.getByRole('combobox', { name: 'Folders' }).click();
  await page.getByTitle('Carriers').last().click();
  await field('Birthday').fill('May 7, 55');
  // This Enter confirms the typed date, which appears in its full form with the year 55 read as
  // 1955. It must not submit the form, because the mobile number is still to be filled in.
  await userEvent.keyboard('{Enter}');
  await expect.element(field('Birthday')).toHaveValue('1955-05-07(Saturday)');
  await field('Mobile').fill('123');
  // A list that is still open could take the Enter pressed below, and it would also be part of the
  // accessibility check.
  await expect.element(page.getByRole('listbox')).not.toBeInTheDocument();
  expect(await findAccessibilityFaults()).toEqual([]);
  // Here Enter is pressed in a plain text field and submits the whole form.
  await userEvent.keyboard('{Enter}');
  await expect.element(heading('Ann Lee')).toBeVisible();

  await node('Carriers').click();
  await row('Ann Lee').click();
  await button('Edit').click();
  await field('Last name').fill('Leigh');
  // With a single failure, a client that repeats a cut request by itself could succeed without
  // ever showing the message. Three in a row make the error visible, and the next Save has to work
  // from the same form.
  await backend.control.failNext({
    request: 'ContactsSaveContact',
    failure: 'cutConnection',
    times: 3,
  });
  await button('Save').click();
  await see(/needs a connection to the mail service/);
  await button('Save').click();
  await expect.element(row('Ann Leigh')).toBeVisible();
  await expect.element(heading('Ann Leigh')).toBeVisible();
  await button('Delete').click();
  // The search is limited to the dialog, because the button that opened it is called "Delete" as
  // well.
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await see('Select a person to see their details');
  await expect.element(row('Ann Leigh')).not.toBeInTheDocument();
});

it('keeps the focus in the detail column when a form closes or a contact is deleted', async () => {
  await openPeople('navType=contacts');
  // Waits until the focused element is, or contains, the heading of the contact. The body is ruled
  // out because it contains the heading too, and it is what activeElement falls back to when a
  // focused element disappears.
  const detailHasFocus = () =>
    expect
      .poll(() => document.activeElement !== document.body && heading('Omar Benali').query())
      .toSatisfy((title) => Boolean(document.activeElement?.contains(title)));
  await row('Omar Benali').click();
  await button('Edit').click();
  await button('Cancel').click();
  await detailHasFocus();
  await button('Edit').click();
  await field('Job title').fill('Admiral');
  await button('Cancel').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click();
  // The focus is judged only after the dialog has gone, since an open dialog holds it.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await detailHasFocus();

  await button('New contact').click();
  await button('Cancel').click();
  await expect.element(button('New contact')).toHaveFocus();

  await row('Omar Benali').click();
  await button('Delete').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await see('Select a person to see their details');
  // The contact and its heading no longer exist, so any element will do as long as the focus has
  // not dropped to the body.
  await expect.poll(() => document.activeElement).not.toBe(document.body);
});

it('leaves the next contact open when the deletion of another ends', async () => {
  const { backend } = await openPeople('navType=contacts');
  await row('Omar Benali').click();
  // Keeps the deletion unfinished while the user opens and edits another contact.
  await backend.control.hold({ request: 'ContactRemoveContact' });
  await button('Delete').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await row('Greta Halvorsen').click();
  await button('Edit').click();
  await field('Job title').fill('Admiral');
  await backend.control.release({ request: 'ContactRemoveContact' });
  // The message proves that the deletion has ended while the form of the other contact is open.
  // Only then does the Save below show that the form and its text have survived.
  await see('Deleted');
  await button('Save').click();
  await see('Admiral');
});

it('goes to the next contact after a slow save, even if nothing had been changed', async () => {
  const { backend } = await openPeople('navType=contacts');
  await row('Omar Benali').click();
  await button('Edit').click();
  await backend.control.hold({ request: 'ContactsSaveContact' });
  await button('Save').click();
  await row('Greta Halvorsen').click();
  // The click on the other contact does not cut the save short: the page shows that it is still
  // saving and moves on afterwards.
  await see('Saving…');
  await backend.control.release({ request: 'ContactsSaveContact' });
  await expect.element(heading('Greta Halvorsen')).toBeVisible();
  await expect.element(page.getByText('Saving…')).not.toBeInTheDocument();
  // Checked again once the save is over, because its end could still lead the page back to the
  // contact that was saved.
  await expect.element(heading('Greta Halvorsen')).toBeVisible();
});

// Both kinds of form run through the same steps, as a changed contact and a new one could differ
// in where the page goes after the save.
it.each(['edited', 'new'])(
  'opens the next new contact after a slow save of one that is %s, with what is typed until then',
  async (kind) => {
    const { backend } = await openPeople('navType=contacts');
    if (kind === 'edited') {
      await row('Omar Benali').click();
      await button('Edit').click();
    } else await button('New contact').click();
    await field('First name').fill('Ann');
    await backend.control.hold({ request: 'ContactsSaveContact' });
    await button('Save').click();
    // From here on the save is still held, so the typed keys have to be collected for a form that
    // cannot open yet.
    await button('New contact').click();
    // Escape gives up this new contact, so "Zoe" must not show up in the form that is asked for
    // next.
    await userEvent.keyboard('Zoe{Escape}');
    await button('New contact').click();
    // Delete finds nothing behind the caret after "Bob", so "Bob M" is what remains. The key has
    // to act as it would in a real field, neither removing the "b" nor ending up in the text.
    await userEvent.keyboard('Bob{Delete} M');
    await backend.control.release({ request: 'ContactsSaveContact' });
    await expect.element(field('First name')).toHaveValue('Bob M');
    // The full stop shows that the field really has the focus after the form has opened, with the
    // caret behind the text taken over: "Bob M" becomes "Bob M.".
    await userEvent.keyboard('.');
    await expect.element(field('First name')).toHaveValue('Bob M.');
    // The word boundary accepts "Ann" followed by other text but not a longer name such as "Anna".
    await expect.element(page.getByRole('button', { name: /^Ann\b/ })).toBeVisible();
  },
);

it('asks before a click elsewhere or a closed tab loses a half-filled form', async () => {
  const { getState, tabController } = await openPeople('navType=contacts');
  // The dialog before may still be fading out.
  const answer = (name: string) =>
    page.getByRole('dialog').getByRole('button', { name }).last().click();
  await button('New contact').click();
  await field('First name').fill('Ann');
  // This asks for the form that is already open, so no dialog is answered for it, and "Ann" has to
  // stay in the field.
  await button('New contact').click();
  await row('Omar Benali').click();
  await answer('Keep editing');
  await expect.element(field('First name')).toHaveValue('Ann');
  const key = tabController.focusedTabKey ?? '';
  // Besides the click in the list, closing the tab and changing its route are two further ways to
  // lose the form. Each has to ask, and "Keep editing" has to undo the attempt completely.
  tabController.remove(key);
  await answer('Keep editing');
  tabController.pushState(key, { navType: 'vip-contacts' });
  await answer('Keep editing');
  // The route was already told to change, so the state has to be back at the new contact, not just
  // the form on the screen.
  await expect.poll(getState).toMatchObject({ detailId: 'create-contact' });
  await expect.element(field('First name')).toHaveValue('Ann');
  await row('Omar Benali').click();
  await answer('Discard');
  await expect.element(heading('Omar Benali')).toBeVisible();

  await button('Edit').click();
  await field('Job title').fill('Admiral');
  await button('Cancel').click();
  await answer('Discard');
  await expect.element(heading('Omar Benali')).toBeVisible();
  // The changes were discarded just before, so leaving needs no answer this time.
  await node('Groups I manage').click();
  await expect.poll(getState).toMatchObject({ navType: 'mail-group' });
});

it('asks before another feature switches the account away from a half-filled form', async () => {
  const { getState, tabController } = await openPeople('navType=contacts', {
    accounts: [sampleEmail, colleagueEmail],
  });
  await button('New contact').click();
  await field('First name').fill('Ann');
  // Changes the route from outside, as another feature would, without a click inside the tab.
  const showColleaguesPeople = () =>
    tabController.pushState(tabController.focusedTabKey ?? '', {
      accountId: colleagueEmail,
      navType: 'vip-contacts',
    });

  showColleaguesPeople();
  await page.getByRole('dialog').getByRole('button', { name: 'Keep editing' }).click();
  await expect.poll(getState).toMatchObject({ detailId: 'create-contact' });
  await expect.element(field('First name')).toHaveValue('Ann');
  // The second round answers a dialog again. Without this wait, its click could hit the first
  // dialog while that is closing.
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();

  showColleaguesPeople();
  await page.getByRole('dialog').getByRole('button', { name: 'Discard' }).click();
  await expect.element(field('First name')).not.toBeInTheDocument();
  await expect.element(page.getByTitle(colleagueEmail)).toBeVisible();
});

it('shows what was changed elsewhere when the user comes back to the tab', async () => {
  const { backend } = await openPeople('navType=contacts');
  // Folders and contacts are both loaded before the tab is left, so the new entries can only
  // appear later if the lists are refreshed.
  await expect.element(node('Carriers')).toBeVisible();
  await expect.element(row('Omar Benali')).toBeVisible();
  await page.getByRole('tab', { name: 'Mail', exact: true }).click();
  // These requests go to the backend directly and not through the sdk of the open page, so the
  // page is not told about the changes by its own calls.
  await backend.requestAs(sampleEmail, 'ContactsCreateContactFolder', {
    storageOwner: sampleEmail,
    storageType: 'corvane_mt_personalcontact',
    funcName: 'contactAddTag',
    parameters: JSON.stringify({ name: 'Divers' }),
  });
  const names = { name: 'Ann Lee', email: 'ann@lee.example' };
  await backend.requestAs(sampleEmail, 'ContactsBatchSaveContact', {
    personalContacts: JSON.stringify([{ ...names, id: null, tagIdList: [], fieldList: [] }]),
  });
  await page.getByRole('tab', { name: 'People', exact: true }).click();
  await expect.element(node('Divers')).toBeVisible();
  await expect.element(row('Ann Lee')).toBeVisible();
});

it('keeps what the form does not show when a contact is edited', async () => {
  const { sdk, backend } = await openPeople('navType=contacts');
  const email = 'ann@lee.example';
  // The display name differs on purpose from the first and last name, so a form that put it
  // together again from the parts would be noticed.
  const basicInfo = { email, name: 'Dr Lee', firstName: 'Ann', middleName: 'B.', lastName: 'Lee' };
  const { contactId } = unwrap(
    await sdk.peopleSDK.saveContact({ basicInfo, extraFields: { note: 'Kept' }, tagIds: [] }),
  );
  await row('Dr Lee').click();
  // Seeing the note means that the details have been loaded, which sets up the outdated copy that
  // the form must not rely on.
  await see('Kept');
  // The contact changes on another device while its details are cached here.
  const storage = { storageOwner: sampleEmail, storageType: 'corvane_mt_personalcontact' } as const;
  // The birthday has a month and a day but no year, written as '--0507'. It has to come through
  // the edit unchanged.
  const fields = { birthday: '--0507', homePhone: '1', note: 'Kept', title: 'Pilot' };
  await backend.requestAs(sampleEmail, 'ContactsSaveContact', {
    ...storage,
    itemData: JSON.stringify({
      ...basicInfo,
      id: contactId,
      tagIdList: ['100000001'],
      fieldList: Object.entries(fields).map(([name, value]) => ({ name, value })),
    }),
  });
  // The folder '100000003' is not in the save above, so its presence in the stored contact below
  // comes from this call. Editing must not drop it.
  unwrap(await sdk.peopleSDK.addVipContact({ emails: [email] }));
  await button('Edit').click();
  // The title "Pilot" exists only in the save made elsewhere, so it shows that the form has
  // received the current details.
  await expect.element(field('Job title')).toHaveValue('Pilot');
  await field('Last name').fill('Leigh');
  await field('Home phone').clear();
  await button('Save').click();
  // The last name has changed to "Leigh", yet the display name stays, because the user did not
  // touch it.
  await expect.element(heading('Dr Lee')).toBeVisible();

  const stored = await backend.requestAs(sampleEmail, 'ContactsGetContactDetail', {
    ...storage,
    itemId: contactId,
  });
  // The defaults turn a missing answer into failed expectations that show the difference, instead
  // of an exception on undefined.
  const { fieldList = [], ...contact } = stored.data ?? {};
  expect(contact).toMatchObject({
    middleName: 'B.',
    lastName: 'Leigh',
    tagIdList: ['100000001', '100000003'],
  });
  // A cleared field is stored as an empty value, while the other three keep theirs. The list
  // becomes an object first, so the order of the fields does not matter.
  expect(Object.fromEntries(fieldList.map(({ name, value }) => [name, value]))).toEqual({
    ...fields,
    homePhone: '',
  });
});

it('keeps what the user has typed when the contact loads again meanwhile', async () => {
  const { sdk, backend, getState } = await openPeople('navType=contacts');
  await row('Omar Benali').click();
  await button('Edit').click();
  await field('Last name').fill('Leigh');
  // A request that has not been sent has no entry in the counts, hence the 0.
  const countLoads = async () =>
    (await backend.control.countRequests({})).ContactsGetContactDetail ?? 0;
  const earlierLoads = await countLoads();
  const basicInfo = { email: 'omar@new.example', name: 'Omar', firstName: 'Omar', lastName: 'B.' };
  const { detailId: id } = getState() as { detailId: string };
  // Changes the contact through the sdk of the same page, which makes the page load the details
  // again while the form is open.
  unwrap(await sdk.peopleSDK.saveContact({ id, basicInfo, extraFields: {}, tagIds: ['1'] }));
  await expect.element(row('Omar omar@new')).toBeVisible();
  // Saving before the new details have arrived would prove nothing about the typed last name.
  await expect.poll(countLoads).toBeGreaterThan(earlierLoads);
  await field('Home phone').fill('1');
  await button('Save').click();
  // The reload brought the last name "B.", the user had typed "Leigh". The heading has to combine
  // the stored first name with the typed last name.
  await expect.element(heading('Omar Leigh')).toBeVisible();
});

/** Opens a contact whose note another device can change. */
async function openSharedContact() {
  const { backend, getState } = await openPeople('navType=contacts');
  await row('Omar Benali').click();
  await expect.element(button('Edit')).toBeVisible();
  // The state has a detailId only while a contact is open, so it is read after the Edit button has
  // appeared.
  const { detailId: itemId } = getState() as { detailId: string };
  const storage = { storageOwner: sampleEmail, storageType: 'corvane_mt_personalcontact' } as const;
  // Asks the backend anew on every call, so the helpers see what is stored and not what the page
  // has cached. A hold on this request therefore stops them too.
  const load = () =>
    backend.requestAs(sampleEmail, 'ContactsGetContactDetail', { ...storage, itemId });
  async function loadFields() {
    const fields = (await load()).data?.fieldList?.map(({ name, value }) => [name, value]);
    return Object.fromEntries(fields ?? []);
  }
  const loadFolderIds = async () => (await load()).data?.tagIdList;
  // Sends back the contact as it is stored now, but with the note as its only extra field, so
  // others such as a phone number are dropped. The folders are spread last and replace the loaded
  // ones only if they are given.
  async function saveNoteElsewhere(value: string, folders?: { tagIdList: string[] }) {
    const { data } = await load();
    const itemData = JSON.stringify({
      ...data,
      id: itemId,
      email: data?.baseInfo.displayEmail,
      name: 'Omar Benali',
      fieldList: [{ name: 'note', value }],
      ...folders,
    });
    await backend.requestAs(sampleEmail, 'ContactsSaveContact', { ...storage, itemData });
  }
  return { backend, loadFields, loadFolderIds, saveNoteElsewhere };
}

it('saves edits of a cached contact next to what another device has saved', async () => {
  const { backend, loadFields, saveNoteElsewhere } = await openSharedContact();
  await saveNoteElsewhere('Call before noon');
  // The hold leaves the page with its cached details, which lack the new note. It comes after
  // saveNoteElsewhere because that helper needs the same request.
  await backend.control.hold({ request: 'ContactsGetContactDetail' });
  await button('Edit').click();
  await field('Home phone').fill('1');
  await button('Save').click();
  // Released before loadFields, which would otherwise wait for the held request as well.
  await backend.control.release({ request: 'ContactsGetContactDetail' });
  await expect.element(heading('Omar Benali')).toBeVisible();
  expect(await loadFields()).toMatchObject({ note: 'Call before noon', homePhone: '1' });
});

it('saves edits next to what another device has saved while the form was open', async () => {
  const { loadFields, saveNoteElsewhere } = await openSharedContact();
  await button('Edit').click();
  await field('Home phone').fill('1');
  // The form was opened before this change and cannot contain the note. Saving all its fields
  // would wipe the note out, so only the changed phone number may be written.
  await saveNoteElsewhere('Call before noon');
  await button('Save').click();
  await expect.element(heading('Omar Benali')).toBeVisible();
  expect(await loadFields()).toMatchObject({ note: 'Call before noon', homePhone: '1' });
});

it('saves that an edit was undone after a save whose response got lost', async () => {
  const { backend, loadFields } = await openSharedContact();
  await button('Edit').click();
  await field('Home phone').fill('1');
  // This failure strikes after the backend has stored the contact: the page reports an error, yet
  // the '1' is found in the stored fields below.
  await backend.control.failNext({ request: 'ContactsSaveContact', failure: 'gatewayTimeout' });
  await button('Save').click();
  await see(/The request couldn't be sent/);
  expect(await loadFields()).toMatchObject({ homePhone: '1' });
  // The field is now back at the value it had when the form opened. A comparison with that state
  // alone would find nothing to save and leave the '1' stored.
  await field('Home phone').clear();
  await button('Save').click();
  await expect.element(heading('Omar Benali')).toBeVisible();
  expect(await loadFields()).toMatchObject({ homePhone: '' });
});

it('changes only the folders that the user has changed, also after a lost response', async () => {
  const { backend, loadFolderIds, saveNoteElsewhere } = await openSharedContact();
  // The folder the contact is in from the start, which has to remain at the end.
  const [carriers = ''] = (await loadFolderIds()) ?? [];
  const { Friends } = ContactsSystemFolderIds;
  await button('Edit').click();
  // The same steps add the folder the first time and remove it the second time. Escape closes the
  // list of options so that it does not cover the form.
  const toggleContractors = async () => {
    await page.getByRole('combobox', { name: 'Folders' }).click();
    await page.getByTitle('Contractors').last().click();
    await userEvent.keyboard('{Escape}');
  };
  await toggleContractors();
  await backend.control.failNext({ request: 'ContactsSaveContact', failure: 'gatewayTimeout' });
  await button('Save').click();
  await see(/The request couldn't be sent/);
  const stored = await loadFolderIds();
  // The original folder and "Contractors" make two, which shows that the save went through
  // although its response was lost.
  expect(stored).toHaveLength(2);
  // Another device adds a third folder. Removing "Contractors" afterwards must leave the original
  // one and this one, so the form may not send its own list of folders as a whole.
  await saveNoteElsewhere('', { tagIdList: [...(stored ?? []), Friends] });
  await toggleContractors();
  await button('Save').click();
  await expect.element(heading('Omar Benali')).toBeVisible();
  // Compared as sets because the order of the folders has no meaning here.
  expect(new Set(await loadFolderIds())).toEqual(new Set([carriers, Friends]));
});

it('leaves the focus in the search when the contact to be edited loads again', async () => {
  const { sdk, getState } = await openPeople('navType=contacts');
  await row('Omar Benali').click();
  await button('Edit').click();
  // The form takes the focus when it opens. The test is about it not doing so a second time after
  // a reload.
  await expect.element(field('First name')).toHaveFocus();
  const search = page.getByRole('region', { name: 'People' }).getByRole('searchbox');
  await search.click();
  const basicInfo = { email: 'omar@new.example', name: 'Omar', firstName: 'Omar', lastName: 'B.' };
  const { detailId: id } = getState() as { detailId: string };
  unwrap(await sdk.peopleSDK.saveContact({ id, basicInfo, extraFields: {}, tagIds: ['1'] }));
  // "B." comes from the save above, so the form has taken in the reloaded contact by the time the
  // focus is checked.
  await expect.element(field('Last name')).toHaveValue('B.');
  await expect.element(search).toHaveFocus();
});

it('creates, renames and shares a folder, and counts whom the service refuses', async () => {
  await openPeople('navType=contacts');
  await button('Manage contacts').click();
  await menuItem('New folder').click();
  await expect.element(field('Name')).toHaveFocus();
  // A name of nothing but a space counts as empty and has to be refused, with the focus left in
  // the field for the next try.
  await userEvent.keyboard(' {Enter}');
  await see('Enter a name.');
  await userEvent.keyboard('Pilots{Enter}');
  await node('Pilots').click({ button: 'right' });
  await menuItem('Rename').click();
  await expect.element(field('Name')).toHaveFocus();
  // For the browser's own menu, with "Paste".
  await field('Name').click({ button: 'right' });
  // Selects the old name first, so that typing replaces "Pilots" instead of adding to it.
  await userEvent.keyboard('{Control>}a{/Control}Tugs{Enter}');

  await node('Tugs').hover();
  await node('Tugs').getByRole('button').click();
  await menuItem('Share…').click();
  await button('Add people').click();
  await pickPeople('Mei Tanaka', 'Victor Hale', 'Aisha Karim');
  await button('Share').click();
  // Of the three people picked the service refuses one, so the message counts 2 and 1, and the
  // list below holds two entries.
  await see(/Shared with 2, failed for 1: victor.hale@/);
  const shares = page.getByRole('dialog').getByRole('checkbox');
  await expect.poll(() => shares.elements()).toHaveLength(2);

  await button('Can view').first().click();
  await menuItem('Can edit').click();
  await expect.element(button('Can edit')).toBeVisible();
  await shares.last().click();
  await button('Stop sharing').click();
  await expect.poll(() => shares.elements()).toHaveLength(1);
  expect(await findAccessibilityFaults()).toEqual([]);
});

it('keeps whom a folder is to be shared with after Escape and a sudden end', async () => {
  const share = async () => {
    await node('Carriers').click({ button: 'right' });
    await menuItem('Share…').click();
  };
  const { backend, sdk, close } = await openPeople('navType=contacts');
  await share();
  await button('Add people').click();
  await pickPeople('Mei Tanaka');
  await button('Can view').click();
  await menuItem('Can edit').click();
  const newPermission = ContactFolderPermission.ReadWrite;
  // The chosen permission is part of what is kept, next to the people, so both have to return
  // after the page has ended.
  const kept = [{ recipientsToAdd: { added: [{ name: 'Mei Tanaka' }] }, newPermission }];
  // By then the menu has closed, which would take the Escape.
  await whenFormsKept(sdk, kept);
  await userEvent.keyboard('{Escape}');
  // Escape only asks while there is something to lose, and keeping on must leave the stored copy
  // as it was.
  await button('Keep editing').click();
  await whenFormsKept(sdk, kept);
  close();

  const next = await openPeople('navType=contacts', { backend });
  await share();
  // The kept people bring the dialog back with its Share button at hand, without a click on "Add
  // people".
  await expect.element(button('Share')).toBeVisible();
  const request = 'ContactsQueryContactsFolders';
  // Sharing itself succeeds here; what fails is loading the folders again afterwards. The dialog
  // therefore offers Retry for the list and does not show the form as unsent.
  await backend.control.failNext({ request, failure: refusal });
  await button('Share').click();
  const retry = page.getByRole('dialog').getByRole('button', { name: 'Retry' });
  await expect.element(retry).toBeVisible();
  await expect.element(button('Add people')).toBeVisible();
  await retry.click();
  await expect.element(page.getByRole('checkbox', { name: 'Mei Tanaka' })).toBeVisible();
  await expect.element(button('Can edit')).toBeVisible();
  await whenFormsKept(next.sdk, []);
  // Nothing is left unsaved at this point, so Escape closes the dialog without a question.
  await userEvent.keyboard('{Escape}');
  await expect.element(button('Add people')).not.toBeInTheDocument();
});

it('takes contacts from the address book, and deletes the open folder', async () => {
  await openPeople('navType=contacts');
  // Runs twice: the first time adds the contact, the second time has to report that it exists
  // already instead of adding a copy.
  async function takeMarianne() {
    await button('Manage contacts').click();
    await menuItem(/^Import contacts/).hover();
    await menuItem('From the address book').click();
    await pickPeople('Marianne Holt');
  }
  await takeMarianne();
  await expect.element(row('Marianne Holt')).toBeVisible();
  await takeMarianne();
  await see('They are in your contacts already');

  await node('Carriers').click();
  await node('Carriers').click({ button: 'right' });
  await menuItem('Delete').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await expect.element(node('Carriers')).not.toBeInTheDocument();
  // The folder that was open no longer exists, so the page has to move to a list that is still
  // there, one that includes this contact.
  await expect.element(row('Marianne Holt')).toBeVisible();
});

it('offers no changes in a folder that is shared read-only', async () => {
  await openPeople('navType=contacts');
  await node('Hauliers (Jonas Adeyemi)').click();
  await row('Moira Kerr').click();
  // Waits for an action that read-only access allows. Without it, the missing Edit button could
  // simply mean that the details have not loaded yet.
  await expect.element(button('Write a mail')).toBeVisible();
  await expect.element(button('Edit')).not.toBeInTheDocument();
  // The space bar selects the row that was just clicked, which brings up the actions for several
  // contacts.
  await userEvent.keyboard(' ');
  await see('1 selected');
  await expect.element(button('Delete the selected contacts')).not.toBeInTheDocument();
});

it('says who else loses a contact that is deleted from a shared folder', async () => {
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const storage = { storageType: 'corvane_mt_personalcontact' } as const;
  const { data } = await backend.requestAs(sampleEmail, 'ContactsQueryContactsFolders', {
    ...storage,
    storageOwner: sampleEmail,
    funcName: 'contactListTag',
  });
  // The owner raises the access to read and write, since with the read-only access of the test
  // above no deletion would be offered. This happens before the tab opens, so the folders load
  // with the new permission.
  await backend.requestAs(colleagueEmail, 'ContactsChangeContactFolderShareTo', {
    ...storage,
    storageOwner: colleagueEmail,
    perm: ContactFolderPermission.ReadWrite,
    isClear: NumericBoolean.False,
    isShare: NumericBoolean.True,
    shareObject: data?.find(({ storageTagId }) => storageTagId)?.storageTagId ?? '',
    addresses: JSON.stringify([sampleEmail]),
  });
  await openPeople('navType=contacts', { backend });
  const dialog = page.getByRole('dialog');
  const warning = dialog.getByText(/everyone who uses the folder “Hauliers \(Jonas Adeyemi\)”/);
  await row('Omar Benali').click();
  await button('Delete').click();
  await expect.element(dialog.getByText(/^Delete the contact “Omar Benali”/)).toBeVisible();
  // A contact of one's own affects nobody else, so the warning must be absent. The dialog text is
  // awaited first, as the check would also pass before the dialog has opened.
  await expect.element(warning).not.toBeInTheDocument();
  await dialog.getByRole('button', { name: 'Cancel' }).click();

  await node('Hauliers (Jonas Adeyemi)').click();
  await row('Moira Kerr').click();
  await button('Delete').click();
  await expect.element(warning).toBeVisible();
  await dialog.getByRole('button', { name: 'Cancel' }).click();
  await expect.element(dialog).not.toBeInTheDocument();
  await row('Moira Kerr').click();
  // Deleting a selection takes another path than the button in the details, and it has to give the
  // same warning.
  await userEvent.keyboard(' ');
  await button('Delete the selected contacts').click();
  await expect.element(warning).toBeVisible();
});

it('changes nothing for a broken file, and lists the contacts that an import leaves out', async () => {
  const { backend } = await openPeople('navType=contacts&detailId=import-contact');
  // The quote is never closed and a NUL character follows, so the content cannot be read as a
  // table.
  await chooseFile(button('Choose a file'), new File(['"not\0 a table'], 'broken.csv'));
  await button('Import').click();
  await expect
    .element(page.getByRole('alert').getByRole('heading'))
    .toMatchTextContent(/^Choose a complete vCard file, .* named “email”\.$/);
  // The file has to be refused in the browser: no entry in the counts means that no import request
  // was sent at all.
  expect((await backend.control.countRequests({})).ContactsImportContacts).toBeUndefined();

  await button('Import another file').click();
  const csv = 'name,email\nZoë,zoe@lee.example\nBo,bo';
  // Writes each character as one byte. For "ë" that is 0xEB, the same as in Windows-1252 but not
  // valid UTF-8 in this place, so the name arrives intact only if the encoding is recognised.
  const windows1252 = Uint8Array.from(csv, (letter) => letter.charCodeAt(0));
  await chooseFile(button('Choose a file'), new File([windows1252], 'a.csv'));
  await button('Import').click();
  // Zoë has a valid address and is imported; "bo" is not an address, so that contact is left out
  // and listed with the reason.
  await see('1 imported, 1 not imported');
  await see('The email address is not valid.');
  await expect.element(row('Zoë zoe@')).toBeVisible();
  expect(await findAccessibilityFaults()).toEqual([]);
});

it('tells how an import has ended whose page was left, and has the host ask before it quits', async () => {
  const { backend } = await openPeople('navType=contacts&detailId=import-contact');
  // Gives the text passed in the latest call to the host. An empty text means that nothing is
  // unfinished any more.
  const getWarning = () => backend.callsOf('currentWindow.setUnfinishedWork').at(-1)?.[0];
  const request = 'ContactsImportContacts';
  // The first round ends well. The failure set at the end of its body then hits the import of the
  // second round, which is why the endings come in this order.
  for (const ending of ['1 imported, 0 not imported', /^The import was interrupted/]) {
    await backend.control.hold({ request });
    await chooseFile(
      button('Choose a file'),
      new File(['name,email\nZoë,zoe@lee.example'], 'a.csv'),
    );
    await button('Import').click();
    // Only this page can continue where the import stopped.
    const repeat = 'may save contacts without an email address twice';
    await expect.poll(getWarning).toContain(repeat);
    expect(Object.values(localStorage).join()).toContain(repeat);
    // Leaves the import page while its request is still held, so the result has to be reported
    // from outside that page.
    await row('Omar Benali').click();
    await backend.control.release({ request });
    await see(ending);
    await expect.poll(getWarning).toBe('');
    await backend.control.failNext({ request, failure: refusal });
    await button('Manage contacts').click();
    await menuItem(/^Import contacts/).hover();
    await menuItem('From a file').click();
  }
});

it('continues an import that was interrupted when the same file is chosen again', async () => {
  const { backend } = await openPeople('navType=contacts&detailId=import-contact');
  const request = 'ContactsImportContacts';
  await backend.control.failNext({ request, failure: 'gatewayTimeout' });
  // 150 contacts without an email address, from "Docker 0," to "Docker 149,". Nothing but the name
  // identifies them, so an import that started over could not tell which ones had been saved.
  const names = Array.from({ length: 150 }, (_, index) => `Docker ${index},`);
  const file = new File([['name,email', ...names].join('\n')], 'dockers.csv');
  await chooseFile(button('Choose a file'), file);
  await button('Import').click();
  await see(/The import was interrupted\. Import the same file again/);
  await button('Import another file').click();
  await chooseFile(button('Choose a file'), file);
  await button('Import').click();
  await see('150 imported, 0 not imported');
  await see(/Please check that no contact is missing/);
  // One preparation for two attempts shows that the second carried on with the first import
  // instead of beginning a new one.
  expect((await backend.control.countRequests({})).ContactsPrepareImport).toBe(1);
});
