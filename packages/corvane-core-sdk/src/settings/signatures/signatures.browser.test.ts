import { ok } from 'corvane-err-utils';
import {
  colleagueEmail,
  connectPageSdk,
  connectTestBackend,
  sampleEmail,
  unwrap,
} from 'corvane-testing/browser';
import { expect, it } from 'vitest';
import type { SettingsSDK } from '../createSettingsSDK.ts';

const fields = { subject: 'Mine', isHtml: true, isNewDefault: true, isResponseDefault: false };
const defaultOf = async (settings: SettingsSDK, slot: 'NEW' | 'REPLY_AND_FORWARD' = 'NEW') =>
  unwrap(await settings.getDefaultSignatureContent(slot))?.content;

it('follows saves, default changes and removals, and keeps them after a reload', async () => {
  await connectTestBackend();
  const { settingsSDK: settings } = (await connectPageSdk()).sdk;
  expect(await defaultOf(settings)).toContain('Kind regards');

  unwrap(await settings.savePersonalSignature({ ...fields, content: 'first' }));
  const list = settings.getSignatureListRM();
  const id = list.value.newMailSignature?.id ?? '';
  expect(await defaultOf(settings)).toBe('first');
  unwrap(await settings.savePersonalSignature({ ...fields, id, content: 'second' }));
  expect(await defaultOf(settings)).toBe('second');
  expect(await defaultOf(settings, 'REPLY_AND_FORWARD')).toContain('Best');

  const change = {
    signatureId: '1',
    sourceType: 'webmail',
    defaultType: 'REPLY_AND_FORWARD',
    isEnable: true,
  } as const;
  unwrap(await list.setPersonalSignatureDefaultType(change));
  unwrap(await settings.removePersonalSignature({ signatureId: id }));
  expect(list.value).toMatchObject({
    newMailSignature: undefined,
    replyMailSignature: { id: '1' },
  });
  const patched = list.value.personalSignatureList;
  await list.reload();
  expect(list.value.personalSignatureList).toEqual(patched);
});

it('caches content per account, until the service reports a change', async () => {
  const backend = await connectTestBackend({ accounts: [sampleEmail, colleagueEmail] });
  const [own, other] = [await connectPageSdk(), await connectPageSdk(colleagueEmail)];
  await defaultOf(own.sdk.settingsSDK);
  await defaultOf(own.sdk.settingsSDK);
  expect(own.sent('SettingGeneralGetSignatureExt')).toEqual([{ signatureId: '1' }]);
  const foreign = await other.sdk.settingsSDK.getSignatureContent({
    sourceType: 'webmail',
    id: '1',
  });
  expect(foreign.isErr()).toBe(true);

  const { incrementId } = await backend.requestAs(sampleEmail, 'NavigateGetTimerRefreshData', {});
  await backend.requestAs(sampleEmail, 'SettingGeneralSaveSignatureExt', {
    signature: JSON.stringify({
      id: '1',
      subject: 'Full',
      html: true,
      content: 'changed elsewhere',
    }),
    defaultTypesChecked: '["TagsignatureIdForNew"]',
  });
  const refresh = await backend.requestAs(sampleEmail, 'NavigateGetTimerRefreshData', {
    incrementId,
  });
  expect(refresh.mailIncrements).toMatchObject({ refreshSignatures: true });
  own.sdk.eventBus.emit('MailIncrementUpdate', { refreshSignatures: true });
  expect(await defaultOf(own.sdk.settingsSDK)).toBe('changed elsewhere');
});

it('uses content from before the start only until the service has sent it', async () => {
  await connectTestBackend();
  const { sdk, interceptNext } = await connectPageSdk();
  const kept = { data: { html: true, content: 'before' }, isKept: true };
  interceptNext('SettingGeneralGetSignatureExt', () => ok(kept));
  expect(await defaultOf(sdk.settingsSDK)).toBe('before');
  expect(await defaultOf(sdk.settingsSDK)).toContain('Kind regards');
});

it('does not create a signature twice whose response got lost', async () => {
  const { control } = await connectTestBackend();
  const { settingsSDK: settings } = (await connectPageSdk()).sdk;
  const list = settings.getSignatureListRM();
  const request = 'SettingGeneralSaveSignatureExt';
  await control.failNext({ request, failure: 'gatewayTimeout' });
  const form = {};
  const save = (content: string) => settings.savePersonalSignature({ ...fields, content }, form);
  await list.reload();
  expect((await save('first')).isErr()).toBe(true);
  // The list that is kept for times without a connection lacks it.
  const failure = { status: 503 };
  await control.failNext({ request: 'SettingGeneralGetSignatureExtList', failure, times: 99 });
  expect((await save('second')).isErr()).toBe(true);
  await control.reset({});
  unwrap(await save('second'));
  await list.reload();
  const saved = list.value.personalSignatureList?.filter(({ subject }) => subject === 'Mine');
  expect(saved).toHaveLength(1);
  expect(await defaultOf(settings)).toBe('second');
});

it('recovers from a failed list, and reports a failed content lookup', async () => {
  const { control } = await connectTestBackend();
  const { settingsSDK: settings } = (await connectPageSdk()).sdk;
  await control.failNext({
    request: 'SettingGeneralGetSignatureExtList',
    failure: { status: 400 },
  });
  await control.failNext({ request: 'SettingGeneralGetSignatureExt', failure: { status: 400 } });
  expect(await defaultOf(settings)).toBeUndefined();
  expect((await settings.getDefaultSignatureContent('NEW')).value).toMatchObject({
    code: 'MAIL_SEND_MAIL_SIGATURE_ERR',
  });
  expect(await defaultOf(settings)).toContain('Kind regards');
});

it('writes a disclaimer as text, and lists only usable signatures', async () => {
  await connectTestBackend();
  const { sdk, interceptNext } = await connectPageSdk();
  const disclaimer = { disclaimerStatus: '1', disclaimer: 'a <img src=x onerror=alert(1)>\nb' };
  const dataList = [
    {
      id: 'p',
      sourceType: 'pallmail',
      subject: '',
      content: '<p class="disclaimer"></p>',
      ...disclaimer,
    },
    { id: 'empty', sourceType: 'pallmail', subject: '' },
    { id: 'other', sourceType: 'fax', subject: '', content: 'x' },
  ];
  interceptNext('SettingGeneralGetSignatureExtList', () => ok({ dataList }));
  const signature = await sdk.settingsSDK.getSignatureContent({ sourceType: 'pallmail', id: 'p' });
  expect(unwrap(signature).content).toBe(
    '<p class="disclaimer">a &lt;img src=x onerror=alert(1)&gt;<br>b</p>',
  );
  expect(sdk.settingsSDK.getSignatureListRM().value.personalSignatureList).toHaveLength(1);
});

it('fills business templates with escaped values, and can forbid personal signatures', async () => {
  await connectTestBackend();
  const { sdk, interceptNext } = await connectPageSdk();
  const { getSignatureContent, saveBusinessSignatureInfo } = sdk.settingsSDK;
  const business = async () =>
    unwrap(await getSignatureContent({ sourceType: 'business', id: 'company' })).content;
  expect(await business()).toContain('Head of Operations');

  interceptNext('GetBusinessSignatureList', async (send) =>
    (await send()).applyOnOk((response) => ({ ...response, businessSignatureOnly: true })),
  );
  unwrap(await saveBusinessSignatureInfo({ info: JSON.stringify({ title: 'R&D <lead>' }) }));
  expect(await business()).toContain('R&amp;D &lt;lead&gt;');
  const personal = await getSignatureContent({ sourceType: 'webmail', id: '1' });
  expect(personal.value).toMatchObject({ code: 'SETTINGS_BUSINESS_SIGNATURE_ONLY' });
});
