/*
 * Runs the identity checks in a real browser, through the settings page or a small caller
 * component, against a test backend. The cases cover both ways of verifying: the service's page in
 * an iframe, and the older dialogs chosen by `enableSensitiveOperationAPI: false`. They also
 * follow the code dialogs that guard changes to the questions and the mobile. Codes are read back
 * through `control`, so a case can answer as the user would.
 */
import { colleagueEmail, sampleEmail as email } from 'corvane-testing/browser';
import { findAccessibilityFaults } from 'corvane-testing/feature';
import { expect, it, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  button,
  choose,
  dialog,
  failNext,
  gone,
  poll,
  renderSettings,
  shown,
  text,
  textbox,
  toggle,
} from '../../testing/renderSettings.tsx';
import { passVerification } from '../testing/passVerification.ts';
import { useVerifyBeforeSensitiveOperation } from './index.ts';
import { entranceURLHandler } from './verificationFrame.ts';

/**
 * Chooses `validateIdentity` instead of the verification page.
 */
const olderCheck = { features: { enableSensitiveOperationAPI: false } };
const mfaSwitch = () => toggle('Two-step verification');

async function turnMfaOff() {
  await mfaSwitch().click();
  await button('Turn off', dialog()).click();
}

it('takes a token only from the verification page and for the current run', async () => {
  const { backend, countRequests } = await renderSettings('account-security');
  await turnMfaOff();
  await poll(() => document.querySelector('iframe')).not.toBeNull();
  // The frame's own redirect URL carries the `authKey` of this run, which the forged messages
  // below need to come close to a real one.
  const redirectURL = new URL(document.querySelector('iframe')?.src ?? '').searchParams.get(
    'redirectURL',
  );
  const withToken = `${redirectURL}&temporaryAccessToken=forged`;
  // Each row breaks one condition of `readAccessToken`: the first two have the wrong origin, the
  // third another `authKey`, and the rest a body that isn't an object with a string `redirectURL`.
  for (const [origin, data] of [
    [location.origin, { redirectURL: withToken }],
    ['null', { redirectURL: withToken }],
    [backend.serviceUrl, { redirectURL: withToken.replace('authKey=', 'authKey=earlier') }],
    [backend.serviceUrl, { redirectURL: 7 }],
    [backend.serviceUrl, withToken],
    [backend.serviceUrl, null],
  ] as const) {
    // A made-up event can claim any origin, which `postMessage` wouldn't allow.
    window.dispatchEvent(new MessageEvent('message', { origin, data }));
  }
  await expect.element(mfaSwitch()).toBeChecked();

  await passVerification();
  await expect.element(mfaSwitch()).not.toBeChecked();
  // One saved result shows that none of the earlier messages was taken as a pass.
  expect(await countRequests('SettingsSaveSecurityCheckResult')).toBe(1);
});

it('keeps the other parameters of the entrance URL and replaces its redirect URL', () => {
  const url = new URL(
    entranceURLHandler({ entranceURL: 'https://a.example/?x=1&redirectURL=old', authKey: 'a b' }),
  );
  // `set` replaces the old `redirectURL`. Reading the parameters undoes the outer encoding, but
  // the inner query keeps its own, so the space in `a b` is still a `+`.
  expect([...url.searchParams]).toEqual([
    ['x', '1'],
    ['redirectURL', `post-message://?origin=${encodeURIComponent(location.origin)}&authKey=a+b`],
  ]);
});

it.each([true, false])(
  'reports a cancelled check to its caller (multi-factor page: %s)',
  async (enableSensitiveOperationAPI) => {
    const onResult = vi.fn();
    function Caller() {
      const { verify, modalPlaceholder } = useVerifyBeforeSensitiveOperation();
      return (
        <>
          <button type="button" onClick={() => verify().then(onResult)}>
            Go
          </button>
          {modalPlaceholder}
        </>
      );
    }
    const { rerender } = await renderSettings(undefined, {
      features: { enableSensitiveOperationAPI },
    });
    rerender(<Caller />);
    await button('Go').click();
    await button('Close', dialog()).click();
    // Closing the dialog resolves the promise instead of rejecting it or leaving it pending, and
    // does so once.
    await poll(() => onResult.mock.calls).toEqual([[{ isSuccess: false }]]);
    // Focus must return to the button that started the check, or keyboard users lose their place.
    await expect.element(button('Go')).toHaveFocus();
  },
);

it('updates the questions only after a code from the mobile', async () => {
  const { control, sdk } = await renderSettings('account-security');
  await button('Update questions').click();
  await button('Send code').click();
  await expect.element(page.getByRole('button', { name: /Resend in/ })).toBeDisabled();
  // The questions that are about to be replaced can't stand in for the code.
  await gone(button('Use security questions'));
  expect(await findAccessibilityFaults()).toEqual([]);

  // Typing without a click relies on the focus being in the code field after the code is sent.
  await userEvent.keyboard('000{Enter}');
  await shown(text(/The code is not correct/));
  await expect.element(textbox('Code from the text message')).toHaveValue('000');
  await expect.element(textbox('Code from the text message')).toHaveFocus();
  await textbox('Code from the text message').fill(
    (await control.readSecurityCodes({ email })).textCode ?? '',
  );
  await userEvent.keyboard('{Enter}');

  await choose('Question 1', /first car/);
  await textbox('Answer 1').fill('Beetle');
  await choose('Question 2', /first job/);
  await textbox('Answer 2').fill('Deckhand');
  await button('OK', dialog()).click();
  // Reads the model, as the dialog's closing alone wouldn't prove that the new questions arrived.
  await poll(() => sdk.settingsSDK.getAccountSecurityInfoRM().value.question2).toContain(
    'first job',
  );
});

it('replaces the mobile only after a code from the old one', async () => {
  const { control } = await renderSettings('account-security');
  await button('Change number').click();
  // A 403 is a definite refusal, so the message says plainly that sending failed.
  await control.failNext({ request: 'SettingsSendDynamicCode', failure: { status: 403 } });
  await button('Send code').click();
  await shown(text(/Couldn't send/));
  await control.failNext({ request: 'SettingsSendDynamicCode', failure: 'badGateway' });
  await button('Send code').click();
  // It may have been sent all the same.
  await shown(text(/If nothing arrives within a minute, try again/));
  await button('Send code').click();
  await shown(text('Code sent'));
  await gone(button('Use security questions'));
  await userEvent.keyboard(`${(await control.readSecurityCodes({ email })).textCode}{Enter}`);
  await shown(textbox('Mobile number'));
});

it('passes the older check by the security questions, with a new picture after each refusal', async () => {
  const { control } = await renderSettings('account-security', olderCheck);
  const readImageCode = async () => (await control.readSecurityCodes({ email })).imageCode;
  async function submit(secondAnswer: string) {
    await poll(readImageCode).toBeDefined();
    await page.getByLabelText(/first pet/).fill(secondAnswer);
    await textbox('Characters in the picture').fill((await readImageCode()) ?? '');
    await button('OK', dialog()).click();
  }
  await turnMfaOff();
  await button('Use security questions').click();
  await shown(page.getByLabelText(/first school/));
  // The first answer is still blank, so the dialog refuses by itself.
  await submit('Rex');
  await shown(text(/Answer the first question/));
  // The spaces around the answer are trimmed before it is sent, and the field keeps its text for
  // the last try.
  await page.getByLabelText(/first school/).fill(' Saltmarsh ');
  await submit('Rex');
  await shown(text(/The answers are not correct/));
  expect(await findAccessibilityFaults()).toEqual([]);
  await submit('Bosun');
  await expect.element(mfaSwitch()).not.toBeChecked();
  await gone(page.getByRole('dialog'));
});

it('fails the check without a mobile or when it cannot be loaded, and passes once one is added', async () => {
  const settings = await renderSettings('account-security', { accounts: [colleagueEmail] });
  await button('Update questions').click();
  await shown(text(/Add a security mobile first/));
  // Settings also load again up to five seconds after a refused change, even one of an earlier test. That
  // must neither use up the failure nor take Retry away.
  const request = 'SettingsGetSecurityMobile';
  await failNext(settings, request, 100);
  await button('Update questions').click();
  await shown(text(/Couldn't load your security mobile/));
  // A failed load ends the check instead of leaving an empty dialog behind.
  await gone(page.getByRole('dialog'));

  await settings.control.hold({ request });
  await button('Retry').click();
  await settings.control.reset({});
  await button('Add number').click();
  // Adding a first number asks for the account password, as there is no old mobile to send a code
  // to.
  await textbox('Account password').fill('Harbour-light-7');
  await userEvent.keyboard('{Enter}');
  await button('Send code').click();
  await shown(text(/Enter your mobile number/));
  // An empty number is refused before any request goes out.
  expect(await settings.countRequests('SettingsSendDynamicCode')).toBe(0);
  await page.getByRole('combobox', { name: 'Country or region' }).fill('+852');
  await userEvent.keyboard('{Enter}');
  await textbox('Mobile number').fill(' 51234567 ');
  await button('Send code').click();
  await shown(text('Code sent'));
  const { mobile, textCode = '' } = await settings.control.readSecurityCodes({
    email: colleagueEmail,
  });
  // The stored form is `00`, the country code and the trimmed number: `00` + `852` + `51234567`.
  expect(mobile).toBe('0085251234567');
  await userEvent.keyboard(`${textCode}{Enter}`);
  await shown(button('Change number'));
  await button('Update questions').click();
  await shown(text(/send a code to .*567/));
});
