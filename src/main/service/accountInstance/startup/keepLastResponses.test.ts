import { NumericBoolean } from 'corvane-interface';
import { startSyncedAccount, unwrap } from 'corvane-testing/node';
import { expect, it } from 'vitest';

it('serves the last access policy while the service is out of reach, but not in place of a refusal', async () => {
  await using account = await startSyncedAccount();
  const load = () => account.instance.requestClient.request('ConditionalAccessCheckMyAccesses', {});
  const policy = unwrap(await load());

  const request = 'ConditionalAccessCheckMyAccesses';
  account.service.control.failNext({ request, failure: { status: 503 }, times: 2 });
  expect(unwrap(await load())).toEqual({ ...policy, isKept: true });
  account.service.control.failNext({ request, failure: { status: 403 }, times: 20 });
  expect((await load()).isErr()).toBe(true);

  await account.stopService();
  expect(unwrap(await load())).toEqual({ ...policy, isKept: true });
});

it('keeps the signatures for mail that is written without a connection', async () => {
  await using account = await startSyncedAccount();
  const { requestClient } = account.instance;
  const loadList = () => requestClient.request('SettingGeneralGetSignatureExtList', {});
  const load = (signatureId: string) =>
    requestClient.request('SettingGeneralGetSignatureExt', { signatureId });
  const list = unwrap(await loadList());
  const ids = list.dataList?.map(({ id }) => id) ?? [];
  const contents = await Promise.all(ids.map(load));

  await account.stopService();
  expect(unwrap(await loadList())).toEqual({ ...list, isKept: true });
  const kept = await Promise.all(ids.map(load));
  expect(kept.map((one) => unwrap(one).data)).toEqual(contents.map((one) => unwrap(one).data));
  expect(new Set(contents.map((one) => JSON.stringify(unwrap(one).data))).size).toBe(ids.length);
  expect(ids.length).toBeGreaterThan(1);
});

it('serves the latest signatures in place of slow ones, except for a change', async () => {
  await using account = await startSyncedAccount();
  const request = 'SettingGeneralGetSignatureExtList';
  const load = (parameters = {}) => account.instance.requestClient.request(request, parameters);
  const list = unwrap(await load());
  await account.restartClient();

  account.service.control.hold({ request });
  expect(unwrap(await load())).toEqual({ ...list, isKept: true });
  const current = load({ isCurrent: true });
  account.service.control.release({ request });
  expect(unwrap(await current)).toEqual(list);

  account.service.control.hold({ request });
  expect(unwrap(await load())).toEqual({ ...list, isKept: false });
  account.service.control.release({ request });
});

it.each(['here', 'elsewhere'])(
  'waits for slow signatures that have been changed %s',
  async (place) => {
    await using account = await startSyncedAccount();
    const { requestClient } = account.instance;
    const refresh = async (incrementId?: number) =>
      unwrap(
        await requestClient.request('NavigateGetTimerRefreshData', {
          reset: incrementId === undefined ? NumericBoolean.True : NumericBoolean.False,
          incrementId,
        }),
      );
    const { incrementId } = await refresh();
    const loadList = () => requestClient.request('SettingGeneralGetSignatureExtList', {});
    const loadText = async (signatureId: string) =>
      unwrap(await requestClient.request('SettingGeneralGetSignatureExt', { signatureId })).data;
    const [signature] = unwrap(await loadList()).dataList ?? [];
    if (!signature) throw new Error('the sample has no signature');
    await loadText(signature.id);
    const changed = { id: signature.id, subject: 'Night shift', html: false, content: 'Pier 9' };
    const writer = place === 'here' ? requestClient : account.remote;
    await writer.request('SettingGeneralSaveSignatureExt', {
      signature: JSON.stringify(changed),
      defaultTypesChecked: '[]',
    });
    if (place === 'elsewhere') await refresh(incrementId);

    const { delay } = account.service.control;
    delay({ request: 'SettingGeneralGetSignatureExtList', milliseconds: 700 });
    delay({ request: 'SettingGeneralGetSignatureExt', milliseconds: 700 });
    const [list, text] = await Promise.all([loadList(), loadText(signature.id)]);
    expect(unwrap(list).dataList?.map(({ subject }) => subject)).toContain('Night shift');
    expect(text.content).toBe('Pier 9');
  },
);
