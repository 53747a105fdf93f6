/*
 * Runs the compose window against a test backend to check end-to-end encryption, and also links in
 * confidential mail and S/MIME signatures. The tests look at what each side holds: the stored
 * draft, the received mail, the recipient's own SDK and the browser's databases. Uploads and saves
 * happen in the background, so a test waits for the state it needs before it checks that something
 * is absent.
 */
import {
  colleagueEmail,
  connectPageSdk,
  connectTestBackend,
  sampleEmail,
  unwrap,
} from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  autoSaveUntil,
  chooseOption,
  composePage,
  dialog,
  findDrafts,
  findReceived,
  jonas,
  mei,
  sendButton,
  startWriting,
} from '../../testing/composeWindow.ts';

/**
 * The content and the file name differ on purpose: 'north pier' may not show up in an encrypted
 * mail, while 'plan.txt' is what the recipient should see.
 */
const planFile = () => new File(['north pier plan'], 'plan.txt', { type: 'text/plain' });
const switchOn = () => chooseOption('End-to-end encryption');

it('sends a mail that only its sender and recipient can read', async () => {
  // The colleague needs an account too, because the test later reads the mail as that recipient.
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const { composer, whenClosed } = await startWriting('The berth is free', { backend });
  composer.appendAttachment(planFile());
  // The file is uploaded before encryption is switched on, so the test also covers an attachment
  // that was there already.
  await expect.poll(() => composer.value.attachments[0]?.status).toBe('SUCCESSFUL');
  await switchOn();
  await expect.element(page.getByText(/The subject isn't encrypted/)).toBeVisible();
  expect(await findAccessibilityFaults(composePage().element())).toEqual([]);
  // Waits for a saved draft that lists the attachment. Otherwise the next check could pass on a
  // draft that isn't complete yet.
  await autoSaveUntil(async () => (await findDrafts(backend))[0]?.attachList?.length);
  const [draft] = await findDrafts(backend);
  expect(JSON.stringify(draft)).not.toContain('berth is free');
  await sendButton().click();
  await whenClosed();

  // Reads the mail as the backend holds it, where neither the body nor the file's content may be
  // legible.
  const [received] = await findReceived(backend);
  expect(JSON.stringify(received)).not.toMatch(/berth is free|north pier/);
  const mailId = received?.mailId ?? '';
  // A second SDK, connected as the recipient, has to get the text back from that same mail.
  const reader = await connectPageSdk(colleagueEmail);
  const mail = unwrap(await reader.sdk.mailSDK.getMailDetailAsync({ mailId }));
  expect(mail).toMatchObject({ endToEndEncrypted: true, attachList: [{ fileName: 'plan.txt' }] });
  expect(mail.body).toContain('The berth is free');
  // Base64 ends in '==' when the number of bytes leaves a remainder of 1 after division by 3, as
  // 16 does.
  expect(mail.attachList[0]?.encryptKey).toMatch(/==$/);
});

it('sends no file of an encrypted mail as a link', async () => {
  const { composer } = await startWriting('Secret');
  // Reads the attachment anew on each poll, since switching encryption on changes its state.
  const getFile = () => composer.value.attachments[0];
  const attachedAs = (isBigAttachment: boolean) =>
    expect.poll(getFile).toMatchObject({ status: 'SUCCESSFUL', isBigAttachment });
  // Starts as a link on purpose, so that the switch has something to convert.
  composer.appendAttachment(planFile(), { forceAsBigAttachment: true });
  await attachedAs(true);
  await switchOn();
  await attachedAs(false);
  await composePage().getByRole('button', { name: 'Attach' }).click();
  // Waits until the menu is open. Without this, the search for link entries would find none simply
  // because nothing is shown yet.
  await expect.element(page.getByRole('menuitem', { name: /this computer/ })).toBeVisible();
  expect(page.getByRole('menuitem', { name: /links|Drive/ }).elements()).toEqual([]);
});

// The same link means different things: with downloads allowed, anyone who has it can use it; with
// downloads forbidden, the recipients can't open it. Each row pairs the setting with the text that
// the dialog must show.
it.each([
  [false, /Anyone who has the links/],
  [true, /recipients can't open/],
])('says what a link in a confidential mail means (no downloads: %s)', async (forbidden, text) => {
  const { backend, composer } = await startWriting('Secret');
  composer.setConfidentialMailConfig({ operationForbidden: forbidden });
  composer.appendAttachment(planFile(), { forceAsBigAttachment: true });
  await sendButton().click();
  await expect.element(dialog().getByText(text)).toBeVisible();
  await expect.element(dialog().getByText('plan.txt')).toBeVisible();
  // Leaving the dialog with Escape must count as a refusal, so the backend has received nothing.
  await userEvent.keyboard('{Escape}');
  expect(await findReceived(backend)).toEqual([]);
});

it('shows a mail that was signed with S/MIME as signed', async () => {
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const { whenClosed } = await startWriting('Signed', { backend });
  await chooseOption('Sign with S/MIME');
  await sendButton().click();
  await whenClosed();
  const mailId = (await findReceived(backend))[0]?.mailId ?? '';
  // The signature is judged from the recipient's side, not from what the sender's window claims.
  const reader = await connectPageSdk(colleagueEmail);
  const mail = unwrap(await reader.sdk.mailSDK.getMailDetailAsync({ mailId }));
  expect(mail.smime).toMatchObject({ signStatus: 'valid', signer: { email: sampleEmail } });
});

it('names who has no key, and sends nothing', async () => {
  const { backend } = await startWriting('Secret', { defaults: { to: [jonas, mei] } });
  // Only one of the two recipients loses the key, so the dialog has to name that address.
  await backend.control.changeMailKey({ email: mei.email, state: 'missing' });
  await switchOn();
  await sendButton().click();
  await expect.element(dialog().getByText(/no key for these addresses/)).toBeVisible();
  await expect.element(dialog().getByText(mei.email)).toBeVisible();
  // Enter closes the dialog. The compose window must still be there, with the mail unsent.
  await userEvent.keyboard('{Enter}');
  await expect.element(composePage()).toBeVisible();
  expect(await findReceived(backend)).toEqual([]);
});

it('keeps no text on the disk while the service is away, and has it after a restart', async () => {
  const { backend, composer } = await startWriting('Only for Jonas');
  // With the service stopped, the draft can only be kept in the browser's own databases.
  await backend.stopService();
  // First proves that the plain text did reach the disk. Without this step, the check for its
  // absence would pass even if nothing was ever saved.
  await autoSaveUntil(async () => (await readDatabases()).includes('Only for'));
  await switchOn();
  await expect.poll(readDatabases).not.toContain('Only for');
  // The draft's key must still be there, which shows that the draft was rewritten and not just
  // deleted.
  expect(await readDatabases()).toContain(composer.composeKey);

  await backend.startService();
  // A new SDK stands for the restart: it knows the draft only by its key and has to recover the
  // text.
  const { sdk } = await connectPageSdk();
  const reopened = sdk.mailSDK.createLocalDraftComposeRM(composer.composeKey);
  unwrap(await reopened.init());
  const { body, endToEndEncrypted } = reopened.value.mailData;
  expect([endToEndEncrypted, body.content]).toEqual([true, expect.stringContaining('Only for')]);
});

/** Everything that the page keeps in its databases, as text. */
async function readDatabases(): Promise<string> {
  // Turns a request into a promise. The handlers are set in the same turn in which the request is
  // made, before its events can fire.
  const wait = <Value,>(request: IDBRequest<Value>) =>
    new Promise<Value>((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const contents = (await indexedDB.databases()).map(async ({ name = '' }) => {
    const database = await wait(indexedDB.open(name));
    // Each store is read in a transaction of its own, and all the reads start before the first is
    // awaited.
    const stores = [...database.objectStoreNames].map((store) =>
      wait(database.transaction(store).objectStore(store).getAll()),
    );
    const content = await Promise.all(stores);
    // An open connection would block a later upgrade or deletion of the database.
    database.close();
    return content;
  });
  return JSON.stringify(await Promise.all(contents));
}
