import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { ContactsSystemFolderIds } from 'corvane-interface';
import { sampleEmail as owner, startTestSdk, unwrap, whenLoaded } from 'corvane-testing/node';
import { expect, it, onTestFinished, vi } from 'vitest';
import type { LoadState } from './LoadingModel.ts';
import { retryFailedLoads } from './LoadRetries.ts';
import { PagedListReactiveModel } from './PagedListReactiveModel.ts';
import { QueryReactiveModel } from './QueryReactiveModel.ts';

it('keeps what is shown when a visible reload fails, whatever is loaded', async () => {
  const t = await startTestSdk();
  onTestFinished(t.stop);
  const { driveSDK, mailSDK, settingsSDK, templateSDK } = t.sdk;
  const drive = { owner, driveType: 'NetDisk', parentId: '/#user/' } as const;
  const models = [
    ['DriveQueryFileList', driveSDK.getNetDriveFileListRM(drive)],
    ['MailQueryAuditMailList', mailSDK.getMailAuditListRM('pending')],
    ['GetRecentUsedTemplateList', templateSDK.getRecentTemplateList()],
    ['SettingGetDeviceList', settingsSDK.getDeviceListRM()],
  ] as const;
  for (const [key, model] of models) {
    const before = await whenLoaded<{ isLoading: boolean }>(model);
    t.interceptNext(key, () => err({ code: 'http:503', reason: 'Down' }));
    await model.reload();
    expect(model.value).toMatchObject({ ...before, error: { code: 'http:503' } });
    await model.reload();
    expect(model.value).toEqual(before);
  }
});

it('loads again what failed while the service was out of reach, but not what it has refused', async () => {
  const t = await startTestSdk();
  onTestFinished(t.stop);
  const offline = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Offline' });
  t.interceptNext('SettingGetDeviceList', () => offline);
  const refused = err({ code: 'refused', reason: 'Refused', httpStatus: 403 });
  t.interceptNext('GetRecentUsedTemplateList', () => refused);
  const devices = t.sdk.settingsSDK.getDeviceListRM();
  const templates = t.sdk.templateSDK.getRecentTemplateList();
  for (const model of [devices, templates]) {
    await whenLoaded<{ isLoading: boolean }>(model);
    expect(model.value.error).toBeDefined();
  }
  retryFailedLoads();
  await whenLoaded<{ isLoading: boolean }>(devices);
  expect(devices.value.error).toBeUndefined();
  expect(templates.value).toMatchObject({ isLoading: false, error: { code: 'refused' } });
});

it('loads again by itself if only a response was lost, and keeps the same error until then', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Lost' });
  const loseTwice = <Value>(value: Value) => {
    const responses: EitherResult<Value>[] = [lost, err({ ...lost.value, traceId: 'next' })];
    return async () => responses.shift() ?? ok(value);
  };
  const fetchPage = loseTwice({ entries: ['a'], total: 1 });
  const models = [
    new QueryReactiveModel({ empty: { count: 0 }, fetch: loseTwice({ count: 1 }) }),
    new PagedListReactiveModel({ fetchPage }),
  ];
  await vi.advanceTimersByTimeAsync(0);
  const states = models.map((model) => {
    expect(model.value.error).toBeDefined();
    const seen: LoadState[] = [];
    model.onUpdate(({ isLoading, error }: LoadState) => seen.push({ isLoading, error }));
    return seen;
  });
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  const failedAgain = { isLoading: false, error: lost.value };
  for (const seen of states) expect(seen).toEqual([failedAgain, { isLoading: false }]);
  expect(models[0]?.value).toEqual({ count: 1, isLoading: false });
  expect(models[1]?.value).toMatchObject({ entries: ['a'], hasMore: false });
});

it('waits no longer after the user has tried again in vain', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const lost = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Lost' });
  const fetch = vi.fn<() => Promise<EitherResult<{ count: number }>>>(async () => lost);
  const model = new QueryReactiveModel({ empty: { count: 0 }, fetch });
  await vi.advanceTimersByTimeAsync(20_000);
  await model.reload();
  fetch.mockResolvedValue(ok({ count: 1 }));
  await vi.advanceTimersByTimeAsync(20_000);
  expect(model.value).toEqual({ count: 1, isLoading: false });
});

it('ends with an error if what has arrived leads to an exception', async () => {
  using _error = vi.spyOn(console, 'error').mockReturnValue();
  const fetch = async () => Promise.reject(new TypeError('Not a list'));
  const model = new QueryReactiveModel({ empty: { count: 0 }, fetch });
  await expect.poll(() => model.value).toMatchObject({ isLoading: false, error: {} });
});

it('ends an overtaken load with the one that counts', async () => {
  const responses = [1, 2, 3].map(() => Promise.withResolvers<EitherResult<{ count: number }>>());
  let started = 0;
  const fetch = () => responses[started++]?.promise ?? Promise.reject(new Error('Not expected'));
  const model = new QueryReactiveModel({ empty: { count: 0 }, fetch });
  responses[0]?.resolve(ok({ count: 1 }));
  const seen = model.reload().then(() => model.value.count);
  void model.reload();
  responses[1]?.resolve(ok({ count: 2 }));
  setTimeout(() => responses[2]?.resolve(ok({ count: 3 })));
  expect(await seen).toBe(3);
});

it('shows what a write has done whose response got lost, and keeps quiet without a connection', async () => {
  const t = await startTestSdk();
  onTestFinished(t.stop);
  const { peopleSDK, settingsSDK } = t.sdk;
  const forwarding = settingsSDK.getAutoForwardRM();
  const contacts = peopleSDK.getContactListRM({ contactListId: ContactsSystemFolderIds.UnGrouped });
  for (const model of [forwarding, contacts]) {
    onTestFinished(model.onUpdate(() => undefined));
    await whenLoaded<{ isLoading: boolean }>(model);
  }
  const [first, second] = contacts.value.entries;
  if (!first || !second) throw new Error('There are too few contacts.');

  t.service.control.failNext({
    request: 'SettingGeneralSetAutoForwardSettings',
    failure: 'halfJson',
  });
  expect((await forwarding.changeAutoForwardAction({ action: 'delete' })).isErr()).toBe(true);
  await expect.poll(() => forwarding.value.autoForwardAction).toBe('delete');

  const removal = { contactIds: [first.id] };
  t.service.control.failNext({ request: 'ContactRemoveContact', failure: 'halfJson' });
  expect((await peopleSDK.removePersonalContacts(removal)).isErr()).toBe(true);
  await expect.poll(() => contacts.value.entries).not.toContainEqual(first);
  t.service.control.failNext({ request: 'ContactRemoveContact', failure: 'badGateway' });
  unwrap(await peopleSDK.removePersonalContacts({ contactIds: [second.id] }));

  const before = forwarding.value;
  const offline = err({ code: GlobalErrCode.REQUEST_NETWORK_UNKNOWN_ERROR, reason: 'Offline' });
  for (let count = 0; count < 2; count++) t.interceptNext('ContactRemoveContact', () => offline);
  const { promise: reloading, resolve } = Promise.withResolvers<void>();
  t.interceptNext('SettingGeneralGetAutoForwardSettings', () => {
    resolve();
    return offline;
  });
  await peopleSDK.removePersonalContacts(removal);
  await reloading;
  await new Promise(setImmediate);
  expect(forwarding.value).toEqual(before);
  retryFailedLoads();
  expect(forwarding.value).toEqual(before);
});
