import { inspect } from 'node:util';
import { unwrap } from 'corvane-testing/node';
import { createPkcs12 } from 'corvane-testing/pkcs12';
import { expect, it, onTestFinished, vi } from 'vitest';
import { samplePopAccount } from '../testing/samplePopAccount.ts';
import { errorCodeOf, open, startSettings } from '../testing/startSettings.ts';

it('keeps every secret out of logs, events, errors and model values', async () => {
  const { jonas, jonasSettings: settings, control } = await startSettings();
  const { email } = jonas;
  const emit = vi.spyOn(jonas.sdk.eventBus, 'emit');
  const logs = (['log', 'info', 'warn', 'error', 'debug'] as const).map((level) =>
    vi.spyOn(console, level),
  );
  onTestFinished(() => void vi.restoreAllMocks());
  const mobile = await open(settings.getSecurityMobileRM());
  const passwords = await open(settings.getClientPasswordListV2RM());
  const identities = await open(settings.getSMIMEIdentityListRM({ email }));
  const tokens = await open(settings.getMcpTokenListRM());
  const info = await open(settings.getAccountSecurityInfoRM());

  const [question1 = '', question2 = ''] = unwrap(await settings.getAvaliableSecurityQuestions());
  unwrap(
    await settings.setSecurityQuestions({
      question1,
      question2,
      answer1: 'answer-one',
      answer2: 'answer-two',
    }),
  );
  const { clientPassword } = unwrap(await settings.generateClientPassword());
  unwrap(
    await settings.addClientPasswordV2({
      description: 'Phone',
      clientPassword,
      expireTime: new Date(0).toISOString(),
    }),
  );
  const token = unwrap(await settings.createMcpToken({ comment: 'Planner' }));
  unwrap(
    await settings.sendCheckCodeToMobile({ operation: 'bindMobile', mobile: '0085251234567' }),
  );
  const { textCode = '' } = control.readSecurityCodes({ email });
  unwrap(await settings.validateLoginPassword({ password: 'Harbour-light-7' }));
  const otherNumber = await settings.bindSecurityMobile({
    mobile: '0085259999999',
    verificationCode: textCode,
  });
  unwrap(
    await settings.bindSecurityMobile({ mobile: '0085251234567', verificationCode: textCode }),
  );

  const file = new File(
    [await createPkcs12({ email, name: 'Jonas 2027', password: 'file-secret' })],
    'jonas.p12',
  );
  const { tempId } = unwrap(await settings.uploadSMIMEIdentityToStagingArea({ file }));
  const wrongPassword = await settings.submitSMIMEIdentity({
    email,
    tempId,
    password: 'mistyped-secret',
  });
  control.failNext({ request: 'SettingSubmitSMIMEIdentity', failure: 'badGateway' });
  unwrap(await settings.submitSMIMEIdentity({ email, tempId, password: 'file-secret' }));
  control.failNext({ request: 'SettingsValidateLoginPassword', failure: 'cutConnection' });
  const cut = await settings.validateLoginPassword({ password: 'login-secret' });

  const pop = await open(settings.getPopAccountsRM());
  const popAccount = { ...samplePopAccount, smtpPassword: 'smtp-secret' };
  control.failNext({ request: 'SettingGeneralAddPopAccount', failure: { status: 500 } });
  const refusedPop = await pop.add({ popAccount });
  unwrap(await pop.add({ popAccount }));
  unwrap(await pop.update({ popAccount }));

  const source = { emailAddress: 'old@postbox.example', userName: 'old', isUpdate: false };
  unwrap(await settings.startMigrate({ ...source, password: 'source-secret' }));
  const id = control.addMigrationTask({
    email,
    sourceAccount: 'other@postbox.example',
    statusCode: 'AUTH_FAILED',
  });
  const migrations = await open(settings.getMigrationListV2RM());
  const credentials = { id, sourceUserName: 'other', sourcePassword: 'source-secret' };
  control.failNext({ request: 'MigrateUpdateMigrationTaskV2', failure: 'cutConnection' });
  const cutMigration = await settings.updateMigrationTaskV2(credentials);
  unwrap(await settings.updateMigrationTaskV2(credentials));

  const failures = [otherNumber, wrongPassword, cut, refusedPop, cutMigration];
  expect(failures.filter((result) => result.isOk())).toEqual([]);
  await expect
    .poll(() => ({
      ...mobile.value,
      ...passwords.value,
      ...identities.value,
      ...tokens.value,
      ...info.value,
    }))
    .toMatchObject({
      question1,
      securityMobile: expect.stringMatching(/567$/),
      passwords: [{ description: 'Phone' }],
      identities: [{}, { subject: 'Jonas 2027' }],
      tokens: [{ comment: 'Planner' }],
    });
  const operations = await open(settings.getOperationLogRm({ activities: ['SECURITY_CHANGED'] }));
  const models = [mobile, passwords, identities, tokens, info, operations, pop, migrations].map(
    ({ value }) => value,
  );
  const seen = inspect([emit.mock.calls, logs.map(({ mock }) => mock.calls), models, failures], {
    depth: null,
  });
  expect(seen).toContain('SMIMEIdentityAdd');
  for (const secret of [
    'answer-one',
    'answer-two',
    'Harbour-light-7',
    '-secret',
    `'${textCode}'`,
    clientPassword,
    token.value,
  ]) {
    expect(seen).not.toContain(secret);
  }
});

it('accepts a sensitive change only after a check for that operation', async () => {
  const { clara, settings, control, email } = await startSettings();
  const switchOff = () => settings.updateClientPasswordEnabledStatus({ enabled: false });
  async function checkByMobile(operation: 'updateQuestions' | 'closeThirdPartySecurityPasswd') {
    unwrap(await settings.sendCheckCodeToMobile({ operation, mobile: '00490000000' }));
    const proof = {
      operationType: operation,
      checkCode: control.readSecurityCodes({ email }).textCode ?? '',
    };
    unwrap(await settings.validateCheckCode(proof));
    expect((await settings.validateCheckCode(proof)).isErr()).toBe(true);
  }
  await checkByMobile('updateQuestions');
  expect(errorCodeOf(await switchOff())).toContain('checkRequired');
  await checkByMobile('closeThirdPartySecurityPasswd');
  unwrap(await switchOff());
  expect(clara.sent('SettingsSendDynamicCode')[0]).toEqual({ operateType: 'updateQuestions' });
});

it('unbinds the mobile by the security questions without loading it again', async () => {
  const { clara, settings, control, email } = await startSettings();
  const mobile = await open(settings.getSecurityMobileRM());
  const { verificationCodeKey, imageSrc } = unwrap(await settings.getVerificationCodeInfo());
  async function unbind(questionAnswer2: string) {
    await fetch(new URL(imageSrc, clara.service.url));
    const verificationCode = control.readSecurityCodes({ email }).imageCode ?? '';
    return settings.unbindSecurityMobileByQuestions({
      questionAnswer1: 'saltmarsh',
      questionAnswer2,
      verificationCode,
      verificationCodeKey,
    });
  }
  expect((await unbind('Rex')).isErr()).toBe(true);
  expect(mobile.value.securityMobile).toBeDefined();
  unwrap(await unbind('Bosun'));
  expect(mobile.value.securityMobile).toBeUndefined();
  expect(clara.sent('SettingsGetSecurityMobile')).toHaveLength(1);
});

it('knows the new login password although the response got lost, and no other', async () => {
  const { clara, settings, control, email } = await startSettings();
  const request = 'SettingsUpdatePasswordWithVerificationCode';
  const newPassword = 'Northern-tide-9';
  for (const failure of [{ status: 503 }, 'badGateway'] as const) {
    const { verificationCodeKey, imageSrc } = unwrap(await settings.getVerificationCodeInfo());
    await fetch(new URL(imageSrc, clara.service.url));
    const verificationCode = control.readSecurityCodes({ email }).imageCode ?? '';
    control.failNext({ request, failure });
    const changed = await settings.updatePasswordWithVerificationCode({
      verificationCode,
      verificationCodeKey,
      currentPassword: 'Harbour-light-7',
      newPassword,
    });
    expect(changed.isOk()).toBe(failure === 'badGateway');
  }
  unwrap(await settings.validateLoginPassword({ password: newPassword }));
  expect(clara.sent(request)).toHaveLength(2);
});

it('lets the security answers neither replace the mobile nor change the questions', async () => {
  const { clara, settings, control, email } = await startSettings();
  const { verificationCodeKey, imageSrc } = unwrap(await settings.getVerificationCodeInfo());
  async function answer() {
    await fetch(new URL(imageSrc, clara.service.url));
    const verificationCode = control.readSecurityCodes({ email }).imageCode ?? '';
    return {
      questionAnswer1: 'Saltmarsh',
      questionAnswer2: 'Bosun',
      verificationCode,
      verificationCodeKey,
    };
  }
  for (const operationType of ['updateQuestions', 'updateMobile', 'bindMobile'] as const) {
    const result = await settings.validateIdentifyByQuestions({
      ...(await answer()),
      operationType,
    });
    expect(errorCodeOf(result)).toContain('notAccepted');
  }

  unwrap(await settings.unbindSecurityMobileByQuestions(await answer()));
  const mobile = '0085251234567';
  unwrap(await settings.sendCheckCodeToMobile({ operation: 'bindMobile', mobile }));
  const binding = { mobile, verificationCode: control.readSecurityCodes({ email }).textCode ?? '' };
  expect(errorCodeOf(await settings.bindSecurityMobile(binding))).toContain('checkRequired');
  unwrap(await settings.validateLoginPassword({ password: 'Harbour-light-7' }));
  unwrap(await settings.bindSecurityMobile(binding));
});

it('refuses files that are not a certificate for the address', async () => {
  const { settings, email } = await startSettings();
  const foreign = await createPkcs12({ email: 'other@example.com', name: 'Other', password: 'pw' });
  for (const [content, code] of [
    ['not a certificate', 'invalidFile'],
    [foreign, 'wrongAddress'],
  ] as const) {
    const { tempId } = unwrap(
      await settings.uploadSMIMEIdentityToStagingArea({ file: new File([content], 'a.p12') }),
    );
    expect(
      errorCodeOf(await settings.submitSMIMEIdentity({ email, tempId, password: 'pw' })),
    ).toContain(code);
  }
});

it('replaces a token whose secret got lost on its way, and no other', async () => {
  const { jonas, jonasSettings: settings, control } = await startSettings();
  const tokens = await open(settings.getMcpTokenListRM());
  const first = unwrap(await settings.createMcpToken({ comment: 'Planner' }));
  control.failNext({ request: 'CreateMcpToken', failure: 'badGateway' });
  const second = unwrap(await settings.createMcpToken({ comment: 'Planner' }));
  expect(second.value).toMatch(/^mcp_/);
  await expect
    .poll(() => tokens.value.tokens.map(({ id }) => id).toSorted())
    .toEqual([first.id, second.id].toSorted());

  control.failNext({ request: 'CreateMcpToken', failure: 'cutConnection' });
  expect((await settings.createMcpToken({ comment: 'Planner' })).isErr()).toBe(true);
  expect(jonas.sent('DeleteMcpToken')).toHaveLength(1);
});

it.each(['v1', 'v2'] as const)(
  'saves an app password once, although its response got lost (%s)',
  async (version) => {
    const { jonasSettings: settings, control } = await startSettings();
    const passwords = await open(settings.getClientPasswordListV2RM());
    const isFirst = version === 'v1';
    const request = isFirst ? 'SettingsAddClientPassword' : 'SettingsV2AddClientPassword';
    const expireTime = new Date(0).toISOString();
    for (const failure of ['badGateway', 'gatewayTimeout'] as const) {
      const { clientPassword } = unwrap(await settings.generateClientPassword());
      const password = { description: 'Phone', clientPassword };
      const add = () =>
        isFirst
          ? settings.addClientPassword(password)
          : settings.addClientPasswordV2({ ...password, expireTime });
      control.failNext({ request, failure });
      if (failure === 'gatewayTimeout') expect((await add()).isErr()).toBe(true);
      unwrap(await add());
    }
    await passwords.reload();
    expect(passwords.value.passwords.map(({ description }) => description)).toEqual([
      'Phone',
      'Phone',
    ]);
  },
);
