import { sampleEmail as email } from 'corvane-testing/browser';
import { chooseFile, findAccessibilityFaults } from 'corvane-testing/feature';
import { createPkcs12 } from 'corvane-testing/pkcs12';
import { expect, it, onTestFinished, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  failNext,
  gone,
  poll,
  renderSettings,
  row,
  shown,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';

it.each([1280, 853])(
  'retries a failed first page of the log, and loads more while scrolling, at a width of %d',
  async (width) => {
    await renderSettings('log', {
      prepare: (backend) => failNext(backend, 'AccountGetUserReports'),
    });
    await page.viewport(width, 1200);
    await page.getByRole('button', { name: 'Retry' }).click();
    await shown(text(/Southampton/));
    expect(await findAccessibilityFaults()).toEqual([]);
    const scroll = (distance: number) =>
      document.querySelector('[data-virtuoso-scroller]')?.scrollBy(0, distance);
    await poll(() => {
      scroll(10_000);
      return document.querySelector('tr[data-index="110"]');
    }).not.toBeNull();
    await page.getByRole('tab', { name: 'Mail' }).click();
    // Where it stands depends on the time of day.
    await poll(() => {
      scroll(300);
      return row('jonas.adeyemi@northmere.example>, Mei Tanaka <').elements();
    }).not.toEqual([]);
    await page.getByRole('tab', { name: 'Changes' }).click();
    await shown(row('Save a mail rule'));
  },
);

it.each(['v2', undefined])(
  'shows received mail in the log of generation %s',
  async (settingsUserReportVersion) => {
    await renderSettings('log', {
      features: { settingsUserReportVersion },
      prepare: ({ control }) =>
        control.receiveMail({ email, from: { email: 'a@cheap-toner.example' }, subject: 'Toner' }),
    });
    await page.getByRole('tab', { name: 'Received mail' }).click();
    await shown(row('Toner').first().getByText('Spam'));
  },
);

it('logs out only when trust is removed from this device', async () => {
  const { backend } = await renderSettings('device-management', {
    features: { enableLogoutWhenUntrustDevice: true },
  });
  const logouts = () => backend.callsOf('accountManager.logoutAccount');
  await button('Rename', row('Web browser')).click();
  await userEvent.keyboard('Hotel lobby{Enter}');
  await shown(row('Hotel lobby'));
  expect(await findAccessibilityFaults()).toEqual([]);

  await button('Remove trust', row('Clara’s phone')).click();
  await button('Sign it out').click();
  await shown(row('Clara’s phone').getByRole('cell', { name: 'Not trusted', exact: true }));
  await gone(page.getByRole('dialog'));
  expect(logouts()).toEqual([]);
  await button('Remove trust', row('This device')).click();
  await button('Sign it out').click();
  await poll(logouts).toHaveLength(1);
});

it('leaves room for the names of devices in a small window', async () => {
  await renderSettings('device-management');
  await page.viewport(1100, 700);
  const cell = row('Clara’s phone').getByRole('rowheader').element();
  await poll(() => cell.clientWidth).toBeGreaterThan(200);
  await shown(row('Clara’s phone').getByText('Trusted'));
});

it('logs out here after logging out everywhere, but not after a failure', async () => {
  const settings = await renderSettings('device-management');
  await failNext(settings, 'SettingLogoutAllDevices');
  for (const expected of [0, 1]) {
    await button('Sign out of all devices').click();
    await button('Sign out everywhere').click();
    await gone(page.getByRole('dialog'));
    await poll(() => settings.backend.callsOf('accountManager.logoutAccount')).toHaveLength(
      expected,
    );
  }
});

it('shows a new access token once, and deletes tokens', async () => {
  const settings = await renderSettings('mcp-tokens');
  await shown(row('Trial on the laptop').getByText('Expired'));
  await button('Create token').click();
  await textbox('Description').fill('Timesheets');
  await choose('Expires', 'Never');
  await failNext(settings, 'CreateMcpToken');
  await button('OK').click();
  await shown(text(/Couldn't create the token/));
  const request = 'CreateMcpToken';
  await settings.backend.control.failNext({ request, failure: 'cutConnection' });
  await button('OK').click();
  await shown(text(/If the token is in the list, delete it/));
  await button('OK').click();
  await expect.element(textbox('Token')).toHaveDisplayValue(/^mcp_/);
  // An impatient Enter must not close what is shown only once.
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Copy', dialog()).first()).toHaveFocus();
  expect(await findAccessibilityFaults()).toEqual([]);
  await button('Done').click();
  await shown(row('Timesheets').getByText('Never'));
  expect(
    JSON.stringify([localStorage, settings.getOwnTab()?.state, document.body.innerHTML]),
  ).not.toContain('mcp_');

  await button('Delete', row('Timesheets')).click();
  await button('Delete token').click();
  await gone(row('Timesheets'));
});

it('keeps the certificate page and its focus when it is used after a pause', async () => {
  const { countRequests } = await renderSettings('smime');
  await shown(toggle('Sign new mail'));
  vi.setSystemTime(Date.now() + 2 * 60_000);
  onTestFinished(() => void vi.useRealTimers());
  await toggle('Sign new mail').click();
  await expect.element(toggle('Sign new mail')).toBeChecked();
  await expect.element(toggle('Sign new mail')).toHaveFocus();
  expect(await countRequests('SettingGetSMIMEIdentities')).toBe(1);
});

it('shows certificate switches at once while the service is slow, and saves them all', async () => {
  const { control, sdk } = await renderSettings('smime');
  await shown(toggle('Sign new mail'));
  await control.hold({ request: 'SettingUpdateSMIMEConfig' });
  await toggle('Sign new mail').click();
  await toggle('Encrypt new mail').click();
  await expect.element(toggle('Sign new mail')).toBeChecked();
  await expect.element(toggle('Encrypt new mail')).toBeChecked();

  await control.release({ request: 'SettingUpdateSMIMEConfig' });
  await poll(
    async () => (await sdk.settingsSDK.getEmailActiveIdentityDetail({ email })).value,
  ).toMatchObject({ signatureEnabled: true, encryptEnabled: true });
});

it('imports a certificate after a failed upload and a wrong password, and activates it', async () => {
  const settings = await renderSettings('smime');
  await toggle('Sign new mail').click();
  await expect.element(toggle('Sign new mail')).toBeChecked();
  await failNext(settings, 'SettingUploadSMIMEIdentityToStagingArea');
  await chooseFile(
    button('Import certificate'),
    new File(
      [await createPkcs12({ email, name: 'Clara (test key)', password: 'file-secret' })],
      'clara.p12',
    ),
  );

  const uploads = () => settings.countRequests('SettingUploadSMIMEIdentityToStagingArea');
  await poll(uploads).toBe(1);
  await textbox('Password of “clara.p12”').fill('guess');
  await button('OK', dialog()).click();
  await shown(text(/The password does not open this file/));
  await textbox('Password of “clara.p12”').fill('file-secret');
  await button('OK', dialog()).click();
  await row('Clara (test key)')
    .getByText(/Issued by/)
    .click();
  await expect.element(row('Clara (test key)').getByRole('radio')).toBeChecked();
  expect(await uploads()).toBe(2);
  expect(
    (await settings.sdk.settingsSDK.getEmailActiveIdentityDetail({ email })).value,
  ).toMatchObject({
    signatureEnabled: true,
    identityDetail: { subject: 'Clara (test key)' },
  });
  expect(await findAccessibilityFaults()).toEqual([]);

  await choose('Email address', 'operations@northmere.example');
  await shown(text('No certificate for this address'));
  await expect.element(toggle('Sign new mail')).toBeDisabled();
});
