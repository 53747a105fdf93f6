/*
 * Checks that unsaved work survives when all processes of the application are killed. The test
 * leaves a mail, an event, a contact and a signature unsaved, polls the page's IndexedDB until
 * their texts are there, kills the process group and starts again on the same home directory. A
 * second round does the same for a template while another transaction keeps the file stores busy.
 * Each kill has to follow the polls, as a killed process gets no chance to write anything more.
 */
import { sampleEmail } from 'corvane-testing/node';
import type { Page } from 'playwright-core';
import { expect, it } from 'vitest';
import { callBridge } from './desktop/support.ts';
import { setUpTestDesktop } from './support/desktop.ts';
import { openModule, tab, waitForMail } from './support/mainWindow.ts';
import { goToSettingsPage, openSettings } from './support/settings.ts';
import { ownGroup } from './support/startApplication.ts';
import { readStoredTabs } from './support/storedTabs.ts';

/**
 * Its properties are filled in before each test, so read them inside a test and don't destructure
 * them here.
 */
const desktop = setUpTestDesktop();

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });
const field = (page: Page, name: string) => page.getByRole('textbox', { name, exact: true });

/** What the page has written to the disk of all that isn't saved yet. */
async function readBackups(page: Page): Promise<string> {
  const backups = await page.evaluate(async () => {
    const read = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error);
      });
    const items: { protectedMail?: string }[] = [];
    // Opening without a version takes the database as it is, so this starts no upgrade.
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await read(indexedDB.open(name));
      // Asking for a transaction on a store that doesn't exist throws.
      if (database.objectStoreNames.contains('drafts')) {
        items.push(...(await read(database.transaction('drafts').objectStore('drafts').getAll())));
      }
      // This runs on each poll, and a connection left open could block an upgrade or deletion of
      // the database.
      database.close();
    }
    return items;
  });
  // An item with `protectedMail` counts only by its unprotected text, the others by their JSON, in
  // which quotes and line breaks are escaped.
  const texts = backups.map(({ protectedMail, ...item }) =>
    protectedMail
      ? callBridge<{ value: string }>(
          page,
          'mailCrypto',
          'unprotectText',
          sampleEmail,
          protectedMail,
        ).then(({ value }) => value)
      : JSON.stringify(item),
  );
  return (await Promise.all(texts)).join('\n');
}

const whenBackedUp = (page: Page, text: string) =>
  expect.poll(() => readBackups(page)).toContain(text);

/** As if a large file were being copied into each kind of backup, from a slow drive. */
function keepCopyingFiles(page: Page): Promise<void> {
  return page.evaluate(async () => {
    for (const { name = '' } of await indexedDB.databases()) {
      const opening = indexedDB.open(name);
      opening.onsuccess = () => {
        if (!opening.result.objectStoreNames.contains('files')) return;
        const files = opening.result.transaction('files', 'readwrite').objectStore('files');
        function goOn() {
          // A request made in the success handler of the last one keeps the transaction from
          // committing. Later transactions that include `files` therefore wait until the page
          // ends, while `readBackups`, which asks for `drafts` alone, still gets through.
          files.count().onsuccess = goOn;
        }
        goOn();
      };
    }
  });
}

async function openSignature(page: Page) {
  await openSettings(page);
  await goToSettingsPage(page, 'Mail', 'Signatures');
  await button(page, 'Create a signature').click();
  await field(page, 'Signature').waitFor();
}

async function openTemplate(page: Page) {
  await button(page, 'Templates').click();
  await page.getByRole('menuitem', { name: 'View all templates' }).click();
  await button(page, 'New template').click();
  await field(page, 'Template text').waitFor();
}

it('has all that was being written when its processes end at once', async () => {
  // A mail that the service has would be among the drafts.
  desktop.service.control.hold({ request: 'MailSaveMail' });
  // `killAll` signals a whole process group, which exists only if the application was started as
  // its leader.
  const { application, page } = await desktop.startSignedIn({ launcher: ownGroup });
  await waitForMail(page);
  // Nor does the browser delete any of it to free space.
  expect(await page.evaluate(() => navigator.storage.persisted())).toBe(true);
  await button(page, 'New mail').first().click();
  await field(page, 'Subject').fill('Quay wall');
  await field(page, 'Message body').click({ position: { x: 40, y: 20 } });
  await page.keyboard.type('The wall has moved.');
  await openModule(page, 'Calendar');
  await button(page, 'New event').click();
  await field(page, 'Title').fill('Tide review');
  await openModule(page, 'Drive');
  await openModule(page, 'People');
  await button(page, 'New contact').click();
  await field(page, 'Note').fill('Knows the harbour');
  await openSignature(page);
  await field(page, 'Signature').click();
  await page.keyboard.type('Fair winds');
  // These are the ends of what was typed: a backup made at "The wall has" would not contain "has
  // moved."
  for (const text of ['has moved.', 'Tide review', 'the harbour', 'Fair winds']) {
    await whenBackedUp(page, text);
  }
  // The open tabs are read from elsewhere than the backups, so they need a wait of their own.
  await expect.poll(() => readStoredTabs(desktop)).toContain('"moduleType":"drive"');
  await application.killAll();

  // `startSignedIn` would seed the profile again; a plain start uses what the killed one left
  // behind.
  const second = desktop.start({ launcher: ownGroup });
  const restarted = await second.page('index');
  await tab(restarted, 'Drive').waitFor();
  await tab(restarted, 'Tide review').click();
  // The field can appear before its text is back, so the value is polled.
  await expect.poll(() => field(restarted, 'Title').inputValue()).toBe('Tide review');
  await openModule(restarted, 'People');
  await button(restarted, 'New contact').click();
  await expect.poll(() => field(restarted, 'Note').inputValue()).toBe('Knows the harbour');
  await openSignature(restarted);
  await field(restarted, 'Signature').getByText('Fair winds').waitFor();
  await button(restarted, 'Cancel').click();
  await button(restarted, 'Discard').click();

  await tab(restarted, 'Quay wall').click();
  await field(restarted, 'Message body').getByText('The wall has moved.').waitFor();
  await openTemplate(restarted);
  // Begins before the typing, so that both backups below have to be written during the copying.
  await keepCopyingFiles(restarted);
  await field(restarted, 'Template text').click();
  await restarted.keyboard.type('Dear harbour');
  await whenBackedUp(restarted, 'Dear harbour');
  // The first backup is already stored, so this shows that a later change gets through as well.
  await restarted.keyboard.type(' master');
  await whenBackedUp(restarted, 'Dear harbour master');
  await second.killAll();

  // Needs no group of its own, as it is ended by `quit` after the test.
  const last = await desktop.start().page('index');
  await tab(last, 'Quay wall').click();
  await field(last, 'Message body').getByText('The wall has moved.').waitFor();
  await openTemplate(last);
  await field(last, 'Template text').getByText('Dear harbour master').waitFor();
});
