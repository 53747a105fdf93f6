/*
 * Tests the header in a real browser, within the whole main window and against a test backend.
 * Most tests render the window, act through accessible names, and then check the page, the SDK or
 * the backend. Where timing matters, a test holds a request at the backend, acts while it is
 * unanswered, and then releases it. Backend state must be prepared before the window is rendered
 * if its first requests are to meet it.
 */
import { connectTestBackend, sampleEmail as email, unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults, renderMainWindow } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { resolveQuarantineUrlWithSsoTicket } from './entrances/serviceUrls.ts';

/**
 * The exact match keeps 'Settings' from also finding a button whose longer name contains it.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });

async function chooseSetting(name: string) {
  await button('Settings').click();
  await page.getByRole('menuitem', { name }).click();
}

it('pages the list once 20 mails a page are chosen', async () => {
  const backend = await connectTestBackend();
  await backend.control.fillMailbox({ email, mails: 100, folderId: '2' });
  const { sdk } = await renderMainWindow({ backend });
  await chooseSetting('Quick settings');
  await expect.element(page.getByRole('region', { name: 'Quick settings' })).toHaveFocus();
  expect(await findAccessibilityFaults('header, aside')).toEqual([]);
  await page.getByRole('combobox', { name: 'Mails per page' }).click();
  await page.getByRole('option', { name: /^20/ }).click();
  await expect.element(page.getByRole('button', { name: /next page/i })).toBeVisible();
  // Without the cache, the value comes from the backend, which shows that the choice was really
  // saved.
  const saved = await sdk.settingsSDK.settingsV2.get(['mailListPageSizeV2'], { useCache: false });
  expect(unwrap(saved).mailListPageSizeV2).toBe(20);

  const preview = page.getByRole('switch', { name: 'Preview text' });
  const request = 'SettingGeneralUpdateSettings';
  await expect.element(preview).toBeChecked();
  // The first save stays unanswered while the switch is clicked twice, off and on again. After the
  // release both requests must have been sent, and the answer to the first must not turn the
  // switch off again.
  await backend.control.hold({ request });
  await preview.click();
  await expect.element(preview).not.toBeChecked();
  await preview.click();
  await expect.element(preview).toBeChecked();
  await backend.control.release({ request });
  await expect.poll(async () => (await backend.control.countRequests({}))[request]).toBe(2);
  await expect.element(preview).toBeChecked();
});

it('moves the focus into a panel opened by key, and leaves it in the text for one opened by a click', async () => {
  await renderMainWindow();
  const panel = page.getByRole('dialog', { name: 'Account' });
  // Focuses the button without clicking it, so that the panel is opened by the keyboard alone.
  button('Clara Whitfield').first().element().focus();
  await userEvent.keyboard('{Enter}');
  await expect.element(panel).toHaveFocus();

  // Escape closes the panel, and Ctrl+N starts a new mail, whose subject field the rest of the
  // test needs.
  await userEvent.keyboard('{Escape}{Control>}n{/Control}');
  const subject = page.getByRole('textbox', { name: 'Subject' });
  await subject.click();
  // Opened by a click, the panel leaves the focus in the subject, even after its Copy button is
  // used. The typed 'Berth 12' therefore lands there, and ' closed' follows it once a second click
  // has closed the panel.
  await button('Clara Whitfield').first().click();
  await panel.getByRole('button', { name: 'Copy' }).click();
  await userEvent.keyboard('Berth 12');
  await button('Clara Whitfield').first().click();
  await expect.element(panel).not.toBeInTheDocument();
  await userEvent.keyboard(' closed');
  await expect.element(subject).toHaveValue('Berth 12 closed');
});

it('saves a theme only once one is chosen', async () => {
  const { sdk } = await renderMainWindow();
  await chooseSetting('Theme');
  // Nothing has been chosen yet, so there is nothing to save.
  await expect.element(button('Save')).toBeDisabled();
  await page.getByText('Green').click();
  await button('Save').click();
  await expect.poll(() => sdk.deps.getUserSettingField('themeV5')).toBe('green');
});

it('tells of drafts on this computer without keeping clicks from the tabs below', async () => {
  const { sdk, backend, close } = await renderMainWindow();
  const composer = sdk.mailSDK.createComposeNewMailRM({ subject: 'Berth 12' });
  await composer.init();
  // The save can't reach the backend, so it returns an error and the draft remains on this
  // computer only.
  await backend.control.failNext({ request: 'MailSaveMail', failure: 'cutConnection' });
  expect((await composer.saveDraft()).isErr()).toBe(true);
  // The prompt is only for drafts that exist at the start, so the window is closed and a second
  // one rendered with the same backend.
  close();
  await renderMainWindow({ backend });
  const prompt = page.getByText('Some drafts are saved only on this computer.');
  await expect.element(prompt).toBeVisible();
  // Finds the element that a click in the middle of the prompt would hit. elementFromPoint passes
  // over elements with pointer-events: none, and returns null for a point outside the viewport.
  const findHit = () => {
    const { x, y, width, height } = prompt.element().getBoundingClientRect();
    return document.elementFromPoint(x + width / 2, y + height / 2);
  };
  // It is placed a moment after it has been rendered.
  await expect.poll(findHit).not.toBeNull();
  // The hit element lies outside the popover, so the click goes to what is beneath.
  expect(findHit()?.closest('.ant-popover')).toBeNull();
});

it('shows no quota before it is known', async () => {
  const backend = await connectTestBackend();
  // Held before the window is rendered, so that the panel opens while the quota is still unknown.
  await backend.control.hold({ request: 'NavigateGetTimerRefreshData' });
  await renderMainWindow({ backend });
  await button('Clara Whitfield').click();
  await expect.element(page.getByText('in total')).not.toBeVisible();
  await backend.control.release({ request: 'NavigateGetTimerRefreshData' });
  await expect.element(page.getByText('50GB in total')).toBeVisible();
});

it('shows a new profile picture on the account button', async () => {
  const { sdk } = await renderMainWindow();
  sdk.eventBus.emit('UserSettingUpdate', { avatarAddr: 'pictures/forecast.png' });
  const findPicture = () => button('Clara Whitfield').element().querySelector('img');
  // naturalWidth stays 0 until the picture has loaded, so this proves more than a changed src
  // would.
  await expect.poll(() => findPicture()?.naturalWidth).toBeGreaterThan(0);
});

it('lists quarantines with their counts, and builds their URL with a ticket', async () => {
  const { sdk } = await renderMainWindow();
  // The dot must show before the menu is ever opened, so the accounts are fetched without a click.
  await expect.element(button('Quarantine')).toHaveAttribute('data-red-dot', 'true');
  await button('Quarantine').click();
  // The item's text is the address directly followed by its badge, here a count of 2.
  await expect.element(page.getByRole('menuitem').first()).toHaveTextContent(`${email}2`);
  await expect.element(page.getByText('Mailboxes you manage')).toBeVisible();

  // The spreads supply requestClient and apiOrigin.
  const url = await resolveQuarantineUrlWithSsoTicket({
    ...sdk,
    ...sdk.accountEndpoint,
    language: 'en',
    managementEmail: 'a+b@c',
  });
  // The ticket comes after the language because it is added last, and it stands before the '#', in
  // the part that is sent to the server.
  expect(url).toMatch(/\/quarantine\?lang=en&ssoTicket=.+#user\/a%2Bb%40c$/);
});

it('announces new features until the drawer has been closed, beside a mail that has just been opened', async () => {
  const backend = await connectTestBackend();
  const request = 'GetWebMailNewFeatureInfo';
  await backend.control.setNotices({ email, newFeature: { version: '2', autoPopup: true } });
  // The announcement is held back until a new mail is open, so that the drawer appears beside it.
  await backend.control.hold({ request });
  await renderMainWindow({ backend });
  await button('New mail').click();
  await backend.control.release({ request });
  await expect.element(button('Settings')).toHaveAttribute('data-red-dot', 'true');
  const close = page.getByRole('dialog').getByRole('button', { name: 'Close' });
  await expect.element(close).toBeVisible();
  // The drawer opened by itself, so it must not take the focus from the recipient field.
  await expect.element(page.getByRole('combobox', { name: 'To' })).toHaveFocus();
  await close.click();
  await expect.element(button('Settings')).toHaveAttribute('data-red-dot', 'false');
});

it('attaches the diagnostic files to a feedback mail', async () => {
  const files = [{ filename: 'main.log', content: new Uint8Array([65]) }];
  // Replaces the desktop bridge's collector with one that returns a single known file.
  await renderMainWindow({ bridge: { 'diagnostics.collect': () => ({ files, issues: [] }) } });
  await button('Send feedback').click();
  await button('Attach').click();
  await expect.element(page.getByText('main.log').first()).toBeVisible();
});
