import { colleagueEmail, connectTestBackend, sampleEmail } from 'corvane-testing/browser';
import { renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page } from 'vitest/browser';

it('adds a shared calendar with the button in its mail', async () => {
  const backend = await connectTestBackend();
  const store = { storageOwner: colleagueEmail, storageType: 'corvane_mt_calendar' } as const;
  const { data: folder } = await backend.requestAs(colleagueEmail, 'CalendarAddFolder', {
    ...store,
    funcName: 'calendarAddFolder',
    parameters: JSON.stringify({ name: 'Tides', color: '#112233', selected: true }),
  });
  await backend.requestAs(colleagueEmail, 'CalendarFolderChangeShareTo', {
    ...store,
    shareObject: folder?.id ?? '',
    addresses: JSON.stringify([sampleEmail]),
    isClear: '0',
    isShare: '1',
    perm: '1',
  });

  const { sdk } = await renderMainWindow({ backend });
  await page.getByText('Jonas Adeyemi has shared a calendar with you').first().click();
  await page.frameLocator(page.getByTitle('Mail body')).getByText('Accept').click();
  const question = page.getByRole('dialog', { name: 'Add this shared calendar?' });
  await expect
    .element(question.getByText(new RegExp(`A calendar of ${colleagueEmail} will appear`)))
    .toBeVisible();
  await question.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByText(/The shared calendar was added/)).toBeVisible();
  expect(sdk.calendarSDK.getCalendarFolderRM().value.folders?.at(-1)).toMatchObject({
    name: 'Tides (Jonas Adeyemi)',
    isShared: true,
    permisson: '1',
  });
});

it('adds shared contacts once, however slow the service and impatient the user is', async () => {
  const backend = await connectTestBackend();
  const store = {
    storageOwner: colleagueEmail,
    storageType: 'corvane_mt_personalcontact',
  } as const;
  const { data: folder } = await backend.requestAs(colleagueEmail, 'ContactsCreateContactFolder', {
    ...store,
    funcName: 'contactAddTag',
    parameters: JSON.stringify({ name: 'Tugs' }),
  });
  await backend.requestAs(colleagueEmail, 'ContactsChangeContactFolderShareTo', {
    ...store,
    shareObject: folder?.id ?? '',
    addresses: JSON.stringify([sampleEmail]),
    isClear: '0',
    isShare: '1',
    perm: 'read',
  });
  const { sdk } = await renderMainWindow({ backend });
  const request = 'ContactsAcceptContactFolderShare';
  const accept = page.frameLocator(page.getByTitle('Mail body')).getByText('Accept');
  const question = page.getByRole('dialog', { name: 'Add this shared contact folder?' });
  const addedFolders = () =>
    sdk.peopleSDK.getContactsFoldersRM().value.dataList.filter(({ name }) => /Tugs/.test(name));

  await backend.control.hold({ request });
  await page.getByText('Jonas Adeyemi shares contacts with you').first().click();
  await accept.click();
  await question.getByRole('button', { name: 'Continue' }).click();
  await accept.click();
  await expect.element(page.getByText('Working…')).toBeVisible();
  await expect.element(question).not.toBeInTheDocument();
  await page.getByText('August figures').first().click();
  await backend.control.release({ request });
  await expect.element(page.getByText('The shared contact folder was added')).toBeVisible();
  expect(page.getByRole('dialog').elements()).toEqual([]);
  await expect.poll(addedFolders).toHaveLength(1);

  // A lost response is reported, and the next attempt finds what has been added.
  await backend.control.failNext({ request, failure: 'badGateway' });
  await page.getByText('Jonas Adeyemi shares contacts with you').first().click();
  await accept.click();
  await question.getByRole('button', { name: 'Continue' }).click();
  await expect.element(page.getByText(/folder couldn.t be added/)).toBeVisible();
  await accept.click();
  await question.getByRole('button', { name: 'Continue' }).click();
  await page.getByRole('button', { name: 'Open', exact: true }).click();
  await expect
    .element(page.getByRole('tab', { name: /Tugs|People/, selected: true }))
    .toBeVisible();
  await expect.poll(addedFolders).toHaveLength(1);
});

it('opens the requests of the mail group that a colleague wants to join', async () => {
  const backend = await connectTestBackend();
  const address = 'planning@northmere.example';
  await backend.requestAs(colleagueEmail, 'MailGroupApplyMailGroup', { address, isExit: '0' });
  await renderMainWindow({ backend });
  await page
    .getByText(/^Jonas Adeyemi asks to join/)
    .first()
    .click();
  await page.frameLocator(page.getByTitle('Mail body')).getByText('Review the request').click();
  await expect
    .element(page.getByRole('row', { name: /Jonas Adeyemi.*Wants to join/ }))
    .toBeVisible();
});
