import { colleagueEmail, sampleEmail as email } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  failNext,
  gone,
  pickRadio,
  poll,
  renderSettings,
  row,
  shown,
  switchAccount,
  text,
  textbox,
  toggle,
} from '../../testing/renderSettings.tsx';
import { passVerification, samplePassword } from '../testing/passVerification.ts';
import { toSecurityMobile } from './regions.ts';

it('writes a mobile number as it is called from abroad', () => {
  const cases: [number, string, string][] = [
    [44, '07700 900999', '00447700900999'],
    [44, '+44 (7700) 900-999', '00447700900999'],
    [44, '0044 7700 900999', '00447700900999'],
    [39, '06 1234 5678', '00390612345678'],
    [1, '202 555 0142', '0012025550142'],
  ];
  for (const [region, typed, expected] of cases) {
    expect(toSecurityMobile(region, typed)).toBe(expected);
  }
});

it('adds an app password that lasts until the end of its day, and stores it nowhere', async () => {
  const settings = await renderSettings('account-security');
  await shown(row('Mail on my phone').getByText('Never'));
  expect(await findAccessibilityFaults()).toEqual([]);
  await button('Add app password').click();
  await passVerification();
  await expect
    .element(dialog().getByLabelText('Password', { exact: true }))
    .toHaveDisplayValue(/^\w{16}$/);
  const secret = (
    dialog().getByLabelText('Password', { exact: true }).element() as HTMLInputElement
  ).value;

  await textbox('Description').fill(' Tablet ');
  await pickRadio('On a date');
  await expect.element(button('OK')).toBeDisabled();
  await textbox('Last valid day').fill('2099-03-07');
  await page.getByTitle('2099-03-07').getByText('7').click();
  await failNext(settings, 'SettingsV2AddClientPassword');
  await button('OK').click();
  await shown(text(/error code/));
  await expect.element(textbox('Description')).toHaveValue(' Tablet ');
  await button('OK').click();

  await shown(row('Tablet').getByText('Mar 7, 2099'));
  await expect.element(button('Add app password')).toHaveFocus();
  expect(settings.sdk.settingsSDK.getClientPasswordListV2RM().value.passwords.at(-1)).toMatchObject(
    {
      description: 'Tablet',
      expireTime: new Date(2099, 2, 7, 23, 59, 59, 999).toISOString(),
    },
  );
  expect(
    JSON.stringify([
      localStorage,
      sessionStorage,
      settings.getOwnTab()?.state,
      document.body.innerHTML,
    ]),
  ).not.toContain(secret);

  await button('Edit', row('Tablet')).click();
  await pickRadio('Never');
  await button('OK').click();
  await shown(row('Tablet').getByText('Never'));
});

it('manages first-generation app passwords, which have no expiry', async () => {
  await renderSettings('account-security', {
    accounts: [colleagueEmail],
    features: { enableClientPasswordV2: false, enableSensitiveOperationAPI: false },
  });
  await button('Add app password').click();
  await textbox('Description').fill('Printer');
  // The password may be in the printer by now.
  await userEvent.keyboard('{Escape}');
  await button('Keep editing').click();
  await gone(page.getByRole('radiogroup'));
  await button('OK').click();
  await button('Delete', row('Printer')).click();
  await button('Delete', dialog()).click();
  await gone(row('Printer'));
  await toggle('Use app passwords').click();
  await gone(button('Add app password'));
});

it('changes the password on the service’s page', async () => {
  const { sdk } = await renderSettings('account-security');
  await button('Change password').click();
  await passVerification({ newPassword: 'Low-tide-2027' });
  await shown(text('Password changed'));
  expect((await sdk.settingsSDK.validateLoginPassword({ password: 'Low-tide-2027' })).isOk()).toBe(
    true,
  );
});

it('requires the confirmation in the older password form, and keeps the input of a refused change', async () => {
  const { control, countRequests } = await renderSettings('account-security', {
    features: { enableSensitiveOperationAPI: false },
  });
  await button('Change password').click();
  await textbox('Current password').fill(samplePassword);
  await textbox('New password').fill('Low-tide-2027');
  await textbox('Characters in the picture').fill('0000');
  await button('OK').click();
  await shown(text(/The passwords don't match/));
  expect(await countRequests('SettingsUpdatePasswordWithVerificationCode')).toBe(0);

  await textbox('Repeat the new password').fill('Low-tide-2027');
  await button('OK').click();
  await shown(text(/do not match the picture/));
  const readImageCode = async () => (await control.readSecurityCodes({ email })).imageCode;
  await poll(readImageCode).toBeDefined();
  await textbox('Characters in the picture').fill((await readImageCode()) ?? '');
  await userEvent.keyboard('{Enter}');
  await shown(text('Password changed'));
});

it('offers no change of what failed to load or is enforced', async () => {
  await renderSettings('account-security', {
    async prepare(backend) {
      await backend.control.setSecurityPolicy({
        email,
        mfaEnabled: false,
        allowDisableMfa: false,
        clientPasswordStatus: '2',
      });
      await failNext(backend, 'SettingsGetAccountSecurityInfo');
    },
  });
  await expect.element(toggle('Two-step verification')).toBeDisabled();
  await shown(button('Retry').first());
  for (const name of ['Update questions', 'Add app password']) await gone(button(name));
  await button('Retry').first().click();
  await expect.element(toggle('Use app passwords')).toBeDisabled();
});

it('shows an alert choice only once it is saved, and carries nothing over to another account', async () => {
  const settings = await renderSettings('account-security', { accounts: [email, colleagueEmail] });
  await failNext(settings, 'SettingGeneralUpdateSettings');
  await choose('Unusual sign-in alerts', "Don't receive");
  await shown(text(/error code/));
  await shown(page.getByTitle('Receive', { exact: true }).first());
  await choose('Unusual sign-in alerts', "Don't receive");
  await poll(() => settings.getUserSetting().allowRiskLoginNotify).toBe(false);

  await switchAccount(colleagueEmail);
  await shown(button('Add number'));
  await shown(page.getByTitle('Receive', { exact: true }));
  await gone(row('Office scanner'));
});

it('follows a WeChat link that is made on the phone', async () => {
  const { control } = await renderSettings('account-security');
  await button('Link WeChat').click();
  await shown(page.getByAltText('QR code'));
  // The push is lost if the page's long poll isn't waiting yet.
  await control.bindWechat({ email, nickname: 'clara_w' });
  await poll(async () => {
    await control.pushEvent({ email, event: 'WechatOfficialAccountBindStateChange' });
    return button('Unlink clara_w').query();
  }).not.toBeNull();
  await gone(page.getByAltText('QR code'));
});

it.each([
  ['sennick', ['Close account', 'Add app password'], 1],
  ['pallwickEnterpriseMail', ['Add app password'], 0],
  [undefined, ['Add app password'], 1],
])('shows the sections of the view %s', async (securityCustomView, buttons, switches) => {
  const { sdk } = await renderSettings('account-security');
  const model = sdk.globalConfigSDK.getSystemEnvRM();
  model.setValue({
    ...model.value,
    env: { ...model.value.env, stringConfig: { securityCustomView } },
  });
  await gone(button('Change password'));
  for (const name of buttons) await shown(button(name));
  expect(page.getByRole('switch').elements()).toHaveLength(switches);
});
