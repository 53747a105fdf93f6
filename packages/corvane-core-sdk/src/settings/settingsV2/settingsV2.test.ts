import { ok } from 'corvane-err-utils';
import { startTestSdk, unwrap } from 'corvane-testing/node';
import { expect, it, vi } from 'vitest';
import { createSettingsV2Store } from './createSettingsV2Store.ts';

it('batches reads, caches them, and notifies subscribers of changes only', async () => {
  await using test = await startTestSdk();
  const { settingsV2 } = test.sdk.settingsSDK;
  const countReads = () => test.service.control.countRequests({}).SettingsV2GetSettings;
  expect(settingsV2.peek(['attachmentPosition'])).toEqual({ attachmentPosition: 'BOTTOM' });

  const [density, other] = await Promise.all([
    settingsV2.get(['pageDensity'], { useCache: true }),
    settingsV2.get(['pageDensity', 'enableAIMailTag'], { useCache: true }),
  ]);
  expect(density).toEqual(ok({ pageDensity: 'COMFORTABLE' }));
  expect(other).toEqual(ok({ pageDensity: 'COMFORTABLE', enableAIMailTag: false }));

  const listener = vi.fn();
  settingsV2.subscribe(['pageDensity', 'enableAIMailTag'], listener);
  await settingsV2.get(['enableAIMailTag'], { useCache: true });
  expect(countReads()).toBe(1);
  unwrap(await settingsV2.update({ pageDensity: 'COMPACT', mailListPageSizeV2: 20 }));
  await settingsV2.get(['pageDensity']);
  expect(countReads()).toBe(2);
  expect(listener.mock.calls).toEqual([[{ pageDensity: 'COMPACT' }]]);

  expect((await settingsV2.update({ mailListPageSizeV2: 7 })).isErr()).toBe(true);
  settingsV2.fillMissingCachedValues({ mailListPageSizeV2: 50, hideAvatarInMailList: true });
  expect(settingsV2.peek(['mailListPageSizeV2', 'hideAvatarInMailList'])).toEqual({
    mailListPageSizeV2: 20,
    hideAvatarInMailList: true,
  });

  settingsV2.setCachedValue({ pageDensity: 'ROOMY' });
  expect(settingsV2.peek(['pageDensity'])).toEqual({ pageDensity: 'COMFORTABLE' });
});

it('keeps a saved value over a read that was served before the save', async () => {
  await using test = await startTestSdk();
  const served = Promise.withResolvers<void>();
  const released = Promise.withResolvers<void>();
  const client = test.sdk.deps.requestClient;
  const store = createSettingsV2Store({
    onDispose: test.sdk.deps.onDispose,
    requestClient: {
      async request(key, parameters) {
        const result = await client.request(key, parameters);
        if (key === 'SettingsV2GetSettings') {
          served.resolve();
          await released.promise;
        }
        return result;
      },
    },
  });

  const read = store.get(['pageDensity']);
  await served.promise;
  await store.update({ pageDensity: 'COMPACT' });
  released.resolve();
  expect(await read).toEqual(ok({ pageDensity: 'COMPACT' }));
});
