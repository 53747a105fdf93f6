import { ok } from 'corvane-err-utils';
import { unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';
import { samplePopAccount as popAccount } from '../testing/samplePopAccount.ts';
import { errorCodeOf, open, startSettings } from '../testing/startSettings.ts';
import { buildConfigMap } from './popPresets.ts';

it('adds, changes and deletes an account, with its folder, count and sender address', async () => {
  const { clara, settings, failNext } = await startSettings();
  const navigation = await open(clara.sdk.mailSDK.getNavigationRM());
  const [model, senders] = [
    await open(settings.getPopAccountsRM()),
    await open(settings.getSendersInfoRM()),
  ];
  unwrap(await model.add({ popAccount }));
  expect(errorCodeOf(await model.add({ popAccount }))).toMatch(/ALREADY_EXISTS/);
  await expect.poll(() => model.value.popAccounts[0]?.totalEmailNum).toBe(3);
  await expect.poll(() => senders.value.pop).toEqual([{ email: popAccount.popEmail }]);

  unwrap(
    await model.update({ popAccount: { ...popAccount, popServerPort: 110, usePopSSL: false } }),
  );
  failNext('SettingGeneralUpdatePopRetrieval');
  const switched = model.updateRetrival({
    popEmail: popAccount.popEmail,
    accountType: '0',
    autoReceive: '0',
  });
  expect(model.value.popAccounts[0]?.autoReceive).toBe('0');
  await switched;
  const local = model.value.popAccounts;
  expect(local).toMatchObject([{ autoReceive: '1', popServerPort: 110, usePopSSL: false }]);
  expect(JSON.stringify(local)).not.toContain('pop-secret');
  await model.reload();
  expect(model.value.popAccounts).toEqual(local);

  // The same address exists as a second type of account, which must survive.
  const twin = { ...popAccount, accountType: '4' } as const;
  const popAccountInfo =
    clara
      .sent('SettingGeneralAddPopAccount')[0]
      ?.popAccountInfo.replace('"accountType":"0"', '"accountType":"4"') ?? '';
  unwrap(await clara.client.request('SettingGeneralAddPopAccount', { popAccountInfo }));
  await model.reload();
  unwrap(await model.delete(twin));
  expect(model.value.popAccounts).toEqual(local);
  expect(navigation.value.foldersIdMap[local[0]?.folderId ?? '']).toBeDefined();
});

it('finds an account whose addition got no response, and saves what was changed since', async () => {
  const { clara, settings, control } = await startSettings();
  const model = await open(settings.getPopAccountsRM());
  control.failNext({ request: 'SettingGeneralAddPopAccount', failure: 'gatewayTimeout' });
  expect((await model.add({ popAccount })).isErr()).toBe(true);
  unwrap(await model.add({ popAccount: { ...popAccount, popServerPort: 110, usePopSSL: false } }));
  expect(clara.sent('SettingGeneralAddPopAccount')).toHaveLength(1);
  expect(model.value.popAccounts).toMatchObject([{ popServerPort: 110 }]);
});

it('splits preset servers', () => {
  const config = buildConfigMap({ a: { pops: 'secure:995', smtp: 'plain', smtps: 'x:1:2' } }).get(
    'a',
  );
  expect(config).toEqual({
    popServer: 'secure',
    popPort: 995,
    popSSLServer: 'secure',
    popSSLPort: 995,
    smtpServer: 'plain',
    smtpSSLServer: 'x',
  });
});

it('reads the POP receive setting', async () => {
  const { clara, settings } = await startSettings();
  for (const [popSetting, expected] of [
    ['{"1":"","2":"604800"}', { popReceiveSetting: 2, popReceiveDays: 7 }],
    ['{"2":"abc"}', { popReceiveSetting: 2 }],
    ['{"1":""}', { popReceiveSetting: 1 }],
    ['{}', { popReceiveSetting: 0 }],
  ] as const) {
    unwrap(await settings.updatePopSetting({ popSetting, onOffConfigMap: { pop_dele_cmd: '1' } }));
    expect(unwrap(await settings.getConfigSetting())).toEqual({
      ...expected,
      disallowDeleteMail: true,
    });
  }
  clara.interceptNext('SettingGeneralGetConfigSetting', () =>
    ok({ allSettings: { popSetting: '{', onOffConfigMap: {} } }),
  );
  expect(errorCodeOf(await settings.getConfigSetting())).toBe('JSON_PARSE_SYNTAX_ERROR');
  unwrap(await settings.updateClientAllowance(false));
  expect(unwrap(await settings.getClientAllowance())).toBe(false);
});
