import { PopReceiveSetting } from 'corvane-core-sdk';
import { unwrap } from 'corvane-testing/browser';
import { findAccessibilityFaults, whenFormsKept } from 'corvane-testing/feature';
import { expect, it } from 'vitest';
import {
  button,
  choose,
  dialog,
  gone,
  pickRadio,
  poll,
  renderSettings,
  row,
  save,
  shown,
  text,
  textbox,
  toggle,
} from '../testing/renderSettings.tsx';
import {
  completePopAccount,
  findPopFormProblems,
  type PopAccountForm,
  toPopAccountForm,
} from './popAccountForm.ts';

const email = 'clara@postbox.example';
const filled: PopAccountForm = {
  ...toPopAccountForm(),
  popEmail: email,
  accountPassword: 'secret',
};
const manual = { popServerType: 'manual', popServerAddr: 'pop.example' } as const;

it.each<[Partial<PopAccountForm>, string | undefined]>([
  [{ ...manual, popServerPort: '0' }, undefined],
  [{ ...manual, popServerPort: '65535' }, undefined],
  [{ ...manual, popServerPort: '65536' }, 'portNumOutOfRange'],
  [{ ...manual, popServerPort: '-1' }, 'portNumOutOfRange'],
  [{ ...manual, popServerPort: '' }, 'popPortEmptyPrompt'],
  [{ ...manual, popServerAddr: '  ' }, 'popAddrEmptyPrompt'],
  [
    { sendType: '1', smtpServerAddr: 'smtp.example', smtpPwdSameAsAccount: false },
    'smtpPasswordEmptyPrompt',
  ],
])('checks %j: %s', (changes, problem) => {
  const found = Object.values(findPopFormProblems({ ...filled, ...changes }, true)).find(Boolean);
  expect(found?.split('.').at(-1)).toBe(problem);
});

it('counts a preset without an SSL server as not found', () => {
  expect(
    completePopAccount(filled, { preset: { popServer: 'plain.example' }, accountType: '0' }),
  ).toBeUndefined();
});

it('adds a mailbox with its provider’s servers, then edits, pauses and removes it', async () => {
  const { sdk, countRequests } = await renderSettings('otherPop');
  const account = () => sdk.settingsSDK.getPopAccountsRM().value.popAccounts[0];
  await button('Add a mailbox').click();
  await textbox('Email address').fill(email);
  await textbox('Password').fill('wrong');
  await button('Save').click();
  await shown(text(/refused the user name or password/));
  await textbox('Password').fill('secret');
  await button('Save').click();
  await gone(dialog());
  expect(account()).toMatchObject({
    popServerAddr: 'pop.postbox.example',
    popServerPort: 995,
    smtpServerAddr: 'out.postbox.example',
  });
  await poll(() => account()?.totalEmailNum).toBe(3);

  await button('Edit', row(email)).click();
  await button('Save').click();
  await gone(dialog());
  expect(await countRequests('SettingGeneralUpdatePopAccount')).toBe(0);
  await button('Edit', row(email)).click();
  await choose('Sending from this address', 'Through another server');
  await textbox('POP port').fill('1995');
  await gone(text('Leave the mail in the other mailbox'));
  expect(await findAccessibilityFaults(dialog().element())).toEqual([]);
  await button('Save').click();
  await gone(dialog());
  await toggle(email).click();
  await poll(account).toMatchObject({ popServerPort: 1995, autoReceive: '0' });

  await button('Remove', row(email)).click();
  await button('Remove', dialog()).click();
  await gone(row(email));
});

it('has the servers again after a sudden end, and no password, until they are saved', async () => {
  const { backend, sdk, close } = await renderSettings('otherPop');
  const popEmail = 'clara@own-server.example';
  await button('Add a mailbox').click();
  await textbox('Email address').fill(popEmail);
  await textbox('Password').fill('secret');
  await pickRadio('Enter it myself');
  await textbox('POP server').fill('pop.own-server.example');
  const kept = { popEmail, popServerType: 'manual', popServerAddr: 'pop.own-server.example' };
  await whenFormsKept(sdk, [kept]);
  await button('Cancel').click();
  await button('Keep editing').click();
  close();

  const next = await renderSettings('otherPop', { backend });
  await button('Add a mailbox').click();
  await expect.element(textbox('POP server')).toHaveValue('pop.own-server.example');
  await expect.element(textbox('Password')).toHaveValue('');
  await textbox('Password').fill('secret');
  await choose('Sending from this address', "Don't send from it");
  await button('Save').click();
  await gone(dialog());
  await whenFormsKept(next.sdk, []);
});

it('edits a mailbox whose provider has no preset', async () => {
  const { sdk } = await renderSettings('otherPop');
  await button('Add a mailbox').click();
  await textbox('Email address').fill('clara@own-server.example');
  await textbox('Password').fill('secret');
  await pickRadio('Enter it myself');
  await textbox('POP server').fill('pop.own-server.example');
  await choose('Sending from this address', "Don't send from it");
  await button('Save').click();
  await gone(dialog());

  await button('Edit', row('own-server')).click();
  await textbox('User name').fill('clara');
  await button('Save').click();
  await gone(dialog());
  expect(sdk.settingsSDK.getPopAccountsRM().value.popAccounts).toMatchObject([
    { popUserName: 'clara', popServerAddr: 'pop.own-server.example' },
  ]);
});

it('saves which mail other programs may fetch', async () => {
  const { sdk } = await renderSettings('pop-imap');
  await choose('POP may fetch', 'Recent mail');
  await choose('Period', 'The last 7 days');
  await toggle('Keep mail on the server').click();
  await save();
  expect(unwrap(await sdk.settingsSDK.getConfigSetting())).toEqual({
    popReceiveSetting: PopReceiveSetting.EnableWithDays,
    popReceiveDays: 7,
    disallowDeleteMail: true,
  });
});
