import { createHash, randomBytes } from 'node:crypto';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  colleagueEmail,
  connectTestClient,
  findMailBySubject,
  sampleEmail,
  unwrap,
} from 'corvane-testing/node';
import { unzipSync } from 'fflate';
import { expect, it } from 'vitest';
import { setUpTestDesktop } from './support/desktop.ts';
import { loadReceivedMail } from './support/loadReceivedMail.ts';
import { inboxRows, openModule, reloadPage, waitForMail } from './support/mainWindow.ts';

const desktop = setUpTestDesktop();

const digest = (bytes: Uint8Array = new Uint8Array()) =>
  createHash('sha256').update(bytes).digest('hex');

it('uploads a file to the drive, downloads it unchanged and sends it by mail', async () => {
  const content = randomBytes(12 * 1024 * 1024);
  const source = join(desktop.home, 'Survey.bin');
  const saveDialog = join(desktop.home, 'save');
  const choose = (name: string) =>
    writeFile(saveDialog, `#!/bin/sh\necho '${join(desktop.home, name)}'`, { mode: 0o755 });
  await Promise.all([writeFile(source, content), choose('Survey.bin')]);
  const { page } = await desktop.startSignedIn({
    environment: { HOST_DIALOG_PROGRAM: saveDialog },
  });
  const button = (name: string) => page.getByRole('button', { name, exact: true });
  await waitForMail(page);
  await openModule(page, 'Drive');

  await button('Shift plans').click();
  await button('Upload').click();
  await button('Choose files').click();
  await page.getByText('Uploaded').waitFor();
  await choose('saved.bin');
  await page.keyboard.press('Escape');
  await page.getByText('12MB of 8GB used').waitFor();

  await page.getByRole('checkbox', { name: 'Survey.bin' }).click();
  await button('Download').click();
  await page.getByText('Saved “saved.bin”').waitFor();
  expect(digest(await readFile(join(desktop.home, 'saved.bin')))).toBe(digest(content));

  await button('Send by mail').click();
  const compose = page.getByRole('region', { name: 'New mail', exact: true });
  await compose.getByRole('combobox', { name: 'To', exact: true }).click();
  await page.keyboard.type(`${colleagueEmail};`);
  await button('Send').click();
  await page.getByText('Mail sent').waitFor();
  const { bigAttachList } = await loadReceivedMail(desktop, colleagueEmail, 'Survey.bin');
  const linked = await fetch(bigAttachList?.[0]?.downloadUrl ?? '');
  expect(digest(await linked.bytes())).toBe(digest(content));

  await choose('folder.zip');
  await openModule(page, 'Drive');
  await page.getByRole('navigation', { name: 'Drives' }).getByText('My files').click();
  await page.getByRole('checkbox', { name: 'Shift plans' }).click();
  await button('Download').click();
  await page.getByText('Saved “folder.zip”').waitFor();
  const archive = unzipSync(await readFile(join(desktop.home, 'folder.zip')));
  expect(digest(archive['Shift plans/Survey.bin'])).toBe(digest(content));
});

it("accepts a colleague's contact folder from its mail, and writes to people from the picker", async () => {
  const jonas = connectTestClient(desktop.service, colleagueEmail);
  const storage = {
    storageOwner: colleagueEmail,
    storageType: 'corvane_mt_personalcontact',
  } as const;
  unwrap(
    await jonas.client.request('ContactsChangeContactFolderShareTo', {
      ...storage,
      shareObject: '100000001',
      addresses: JSON.stringify([sampleEmail]),
      isClear: '0',
      isShare: '1',
      perm: 'read',
    }),
  );
  const { page } = await desktop.startSignedIn();
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  await waitForMail(page);

  const invitation = inboxRows(page).filter({ hasText: 'shares contacts with you' });
  await invitation.getByText('shares contacts with you').click();
  await page.frameLocator('[data-mail-body] iframe').getByText('Accept').click();
  await button('Continue').click();
  await page.getByText('The shared contact folder was added').waitFor();
  // The question that was answered first is still closing.
  await button('Cancel').last().click();

  await invitation.getByText('MS', { exact: true }).click();
  await button('Send mail').click();
  await button('Choose recipients').click();
  await button('Remove').click();
  await button(/^Jonas Adeyemi/).click();
  await page.getByRole('treeitem', { name: 'My contacts' }).click();
  await page.getByRole('treeitem', { name: 'Friends (Jonas Adeyemi)' }).waitFor();
  await button('OK').click();
  await page.getByRole('textbox', { name: 'Subject' }).fill('Thanks for the contacts');
  await button('Send').click();
  await page.getByText('Mail sent').waitFor();
  await findMailBySubject(jonas.client, 'Thanks for the contacts');
  jonas.dispose();
});

it('suggests a new contact in compose, and gets it back unchanged from an exported file', async () => {
  const exported = join(desktop.home, 'contacts.csv');
  const saveDialog = join(desktop.home, 'save');
  await writeFile(saveDialog, `#!/bin/sh\necho '${exported}'`, { mode: 0o755 });
  const { page } = await desktop.startSignedIn({
    environment: { HOST_DIALOG_PROGRAM: saveDialog },
  });
  const button = (name: string | RegExp) => page.getByRole('button', { name, exact: true });
  const field = (name: string) => page.getByRole('textbox', { name, exact: true });
  const heading = (name: string) => page.getByRole('heading', { name, exact: true });
  const details = () => page.getByRole('region', { name: 'People' }).locator('dl').innerText();
  await waitForMail(page);
  await openModule(page, 'People');

  await button('New contact').click();
  await field('First name').fill('Zoë');
  await field('Last name').fill('Quist');
  await field('Email').fill('zq@tugs.example');
  await field('Note').fill('Says "no", mostly');
  await field('Birthday').fill('1990-05-07');
  await field('Mobile').click();
  await button('Save').click();
  await heading('Zoë Quist').waitFor();
  await page.getByText('May 7, 1990').waitFor();
  const before = await details();

  await button(/^Fiona MacLeod/).click();
  await heading('Fiona MacLeod').waitFor();
  await page.goBack();
  await heading('Zoë Quist').waitFor();
  await reloadPage(page);
  await heading('Zoë Quist').waitFor();

  // Escape reaches the dialog, not the menu that opened it.
  await button('Manage contacts').click();
  await page.getByRole('menuitem', { name: 'Add a shared folder' }).click();
  await page.getByRole('dialog').getByRole('textbox').press('Escape');
  await page.getByRole('dialog').waitFor({ state: 'detached' });

  await button('Manage contacts').click();
  await page.getByRole('menuitem', { name: 'Export contacts' }).click();
  await button('Export').click();
  await page.getByText('Saved “contacts.csv”').waitFor();
  const open = async () => {
    await page.getByRole('treeitem', { name: 'No folder' }).click();
    await button(/^Zoë Quist/).click();
    await heading('Zoë Quist').waitFor();
  };
  await open();
  await button('Delete').click();
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click();
  await button(/^Zoë Quist/).waitFor({ state: 'detached' });

  await button('Manage contacts').click();
  await page.getByRole('menuitem', { name: 'Import contacts' }).hover();
  await page.getByRole('menuitem', { name: 'From a file' }).click();
  await button('Choose a file').click();
  await button('Import').click();
  await page.getByText('100% done').waitFor();
  await open();
  await expect.poll(details).toBe(before);

  await button('Write a mail').click();
  await button('Cc').click();
  await page.getByRole('combobox', { name: 'Cc', exact: true }).click();
  await page.keyboard.type('Quis');
  await page.getByRole('option', { name: /zq@tugs\.example/ }).waitFor({ state: 'attached' });
});
