import { err, GlobalErrCode, ok } from 'corvane-err-utils';
import { connectTestSdk, startTestSdk, unwrap } from 'corvane-testing/node';
import { afterEach, describe, expect, it, vi } from 'vitest';

afterEach(() => {
  vi.restoreAllMocks();
  vi.useRealTimers();
});

const failure = err({ code: 'http:503', reason: 'unavailable' });

describe('start-up data', () => {
  it('merges fresh data into the models that an offline start seeded', async () => {
    await using t = await startTestSdk({
      editGlobalData: (data) => ({
        environment: {
          serviceVersion: '4.0.0',
          booleanConfig: { bigAttachEnable: false, retired: true },
        },
        userProfile: { ...data.userProfile, attachToken: 'stale', displayName: 'Old name' },
        domainConfig: { pageLogoPrompt: 'Cached' },
      }),
    });
    const config = t.sdk.globalConfigSDK;
    const env = config.getSystemEnvRM();
    const settings = config.getUserSettingRM();
    expect(config.getUserImmutableSettingsRM().value.isLoading).toBe(true);
    expect(t.sdk.getServerAbility().v2HttpPush).toBe(false);
    t.interceptNext('SettingGeneralUpdateSettings', () => ok({}));
    config.updateUserSetting({ displayName: 'Changed here' });

    const { timeZone } = settings.value.userSetting;
    expect(timeZone).toBeTypeOf('object');

    t.applyFreshGlobalData(structuredClone(t.globalData));

    // Views that depend on it would start over.
    expect(settings.value.userSetting.timeZone).toBe(timeZone);
    expect(config.getSystemEnvRM()).toBe(env);
    expect(env.value.env.booleanConfig).toMatchObject({ bigAttachEnable: true, retired: true });
    expect(t.sdk.getServerAbility().v2HttpPush).toBe(true);
    expect(settings.value.userSetting).toMatchObject({
      attachToken: t.globalData.userProfile.attachToken,
      displayName: 'Changed here',
    });
    expect(config.getUserImmutableSettingsRM().value.data).toEqual({
      enableCheckMailFromOtherAccounts: true,
    });
    expect(config.getDomainConfigRM().value.domainConfig).toMatchObject({
      pageLogoPrompt: 'Cached',
      blankImagePath: '',
    });
  });

  it('ignores a second init, whose cleanup releases nothing', async () => {
    await using t = await startTestSdk();
    const logged = vi.spyOn(console, 'error').mockReturnValue();
    t.sdk.init({ globalData: { environment: {}, userProfile: {}, domainConfig: {} } }).cleanup();

    expect(logged).toHaveBeenCalledExactlyOnceWith('CoreSDK is already initialized');
    const selected = await t.sdk.globalConfigSDK.getLatestUserSetting([
      'email',
      'delegateLoginEmail',
    ]);
    expect(unwrap(selected)).toStrictEqual({ email: t.email });
  });

  it('hands out no settings once the account is released, even to a waiting caller', async () => {
    await using t = await startTestSdk();
    const other = await connectTestSdk(t.service, t.email, {
      editGlobalData: (data) => ({ ...data, userProfile: {} }),
    });
    const waiting = other.sdk.globalConfigSDK.getLatestUserSetting();
    other.dispose();
    other.applyFreshGlobalData(other.globalData);

    expect((await waiting).value).toMatchObject({ code: GlobalErrCode.GLOBAL_SETTINGS_DISPOSED });
  });

  it('opens one draft storage per email address', async () => {
    await using t = await startTestSdk();
    const [first, second] = await Promise.all([t.deps.getDraftStorage(), t.deps.getDraftStorage()]);
    t.sdk.eventBus.emit('UserSettingUpdate', { email: 'renamed@northmere.example' });

    expect(second).toBe(first);
    expect(await t.deps.getDraftStorage()).not.toBe(first);
  });
});

describe('user settings', () => {
  it('keeps following changes after its last listener left, and publishes only real ones', async () => {
    await using t = await startTestSdk();
    const model = t.sdk.globalConfigSDK.getUserSettingRM();
    model.onUpdate(vi.fn())();
    await Promise.resolve();
    const listener = vi.fn();
    model.onUpdate(listener);

    t.sdk.eventBus.emit('UserSettingUpdate', { themeV5: 'forest' });
    t.sdk.eventBus.emit('UserSettingUpdate', { themeV5: 'forest' });

    expect(listener).toHaveBeenCalledOnce();
  });

  it('shows an awaited change only when the service saved it', async () => {
    await using t = await startTestSdk();
    const config = t.sdk.globalConfigSDK;
    t.interceptNext('SettingGeneralUpdateSettings', () => failure);
    expect(await config.updateUserSettingAsync({ themeV5: 'forest' })).toBe(failure);
    expect(config.getUserSettingRM().value.userSetting.themeV5).toBeUndefined();

    unwrap(await config.updateUserSettingAsync({ themeV5: 'forest' }));
    expect(config.getUserSettingRM().value.userSetting.themeV5).toBe('forest');
    const reloaded = await connectTestSdk(t.service, t.email);
    expect(reloaded.globalData.userProfile.themeV5).toBe('forest');
    reloaded.dispose();
  });
});

describe('self-loading configuration', () => {
  it('keeps the last features when a response is malformed', async () => {
    await using t = await startTestSdk();
    const model = t.sdk.globalConfigSDK.getFeaturesRM();
    await model.reload();
    const { features } = model.value;
    expect(features.uploadNormalAttachmentAvailableFromOrg).toBe('true');

    t.service.control.failNext({
      request: 'Features',
      failure: { body: { features: 'all' } },
      times: 2,
    });
    await model.reload();

    expect(model.value.features).toBe(features);
    expect(model.value.error?.code).toBe(GlobalErrCode.REQUEST_RESPONSE_MALFORMED);
  });

  it('loads the features once the service can be reached again', async () => {
    await using t = await startTestSdk();
    vi.useFakeTimers();
    t.interceptNext('Features', () => failure);
    t.interceptNext('Features', () =>
      ok({ features: [{ featureKey: 'a', featureValue: 'true' }] }),
    );
    const model = t.sdk.globalConfigSDK.getFeaturesRM();
    await vi.advanceTimersByTimeAsync(0);
    expect(model.value).toMatchObject({ isLoading: false, error: failure.value });

    await vi.advanceTimersByTimeAsync(60_000);
    vi.useRealTimers();
    expect(model.value).toEqual({ isLoading: false, features: { a: 'true' } });
    expect(t.sent('Features')).toHaveLength(2);
  });

  it('caches the gray switches, but not a failure', async () => {
    await using t = await startTestSdk();
    const { get } = t.sdk.settingsSDK.grayConfig;
    t.interceptNext('GrayConfig', () => failure);

    expect(await Promise.all([get(), get()])).toEqual([failure, failure]);
    expect(unwrap(await get()).gray_enable_desktop_offline).toBe('true');
    await get();
    expect(t.sent('GrayConfig')).toHaveLength(2);
  });

  it('loads the quota once the service can be reached, and follows pushed changes', async () => {
    await using t = await startTestSdk();
    vi.useFakeTimers();
    t.interceptNext('NavigateGetTimerRefreshData', () => failure);
    const quota = t.sdk.globalConfigSDK.getDiskQuotaRM();
    await vi.advanceTimersByTimeAsync(10_000);
    vi.useRealTimers();
    await expect.poll(() => quota.value.usedStorage).toBeGreaterThan(0);
    t.sdk.eventBus.emit('MailboxQuotaUpdate', { totalStorage: 9, usedStorage: 4 });
    expect(quota.value).toEqual({ totalStorage: 9, usedStorage: 4 });
  });

  it('allows nothing until the access policy has loaded, and retries', async () => {
    await using t = await startTestSdk();
    vi.useFakeTimers();
    t.interceptNext('ConditionalAccessCheckMyAccesses', () => failure);
    // As from a gateway whose routes are just being changed.
    const refusal = err({ code: 'http:404', httpStatus: 404, reason: 'No such route' });
    t.interceptNext('ConditionalAccessCheckMyAccesses', () => refusal);
    t.interceptNext('ConditionalAccessCheckMyAccesses', () =>
      ok({ entries: [{ key: 'DENY_MAIL_PRINT', decision: 'DENY' }] }),
    );
    const policy = t.sdk.globalConfigSDK.getAccessPolicyRM();
    await vi.advanceTimersByTimeAsync(0);
    expect(policy.value.attachmentPreview).toBe('loading');

    await vi.advanceTimersByTimeAsync(10_000);
    vi.useRealTimers();
    expect(policy.value).toMatchObject({ mailPrint: 'denied', attachmentPreview: 'allowed' });
  });
});
