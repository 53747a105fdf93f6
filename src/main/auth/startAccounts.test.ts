import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished, vi } from 'vitest';
import { ACCOUNT_TYPE, AppConfigKey, openLocalStores } from '../service/storage/index.ts';
import { startAccounts } from './startAccounts.ts';

const email = 'clara@northmere.example';

it('shows a page while the system waits for its secret store to be unlocked', async () => {
  const root = await mkdtemp(join(tmpdir(), 'start-accounts-'));
  onTestFinished(() => rm(root, { recursive: true, maxRetries: 10 }));
  const earlier = unwrap(
    await openLocalStores(root, { getSystemKey: async () => Buffer.alloc(32, 1) }),
  );
  const account = { email, type: ACCOUNT_TYPE.CORVANE, name: '', connectionConfig: '' };
  await earlier.accountRepository.add({ ...account, relativeDataPath: '' });
  await earlier.accountList.recordSuccessfulLogin(email);
  const user = unwrap(await earlier.openUserStorage(email));
  await user.setAppConfig(AppConfigKey.RefreshToken, 'token');
  await user.close();
  await earlier.close();

  const secretStore = Promise.withResolvers<undefined>();
  const stores = unwrap(await openLocalStores(root, { getSystemKey: () => secretStore.promise }));
  onTestFinished(() => stores.close());
  const pages = { scheduleLoginingPage: vi.fn(), openInitialLoginPage: vi.fn() };
  const stop = new AbortController();
  const started = startAccounts({
    context: { stores },
    pages,
    savedLogin: { run: vi.fn(), signal: stop.signal },
    offlineAccounts: { restoreAccounts: vi.fn() },
    showMultiAccountUi: false,
  });
  expect(pages.scheduleLoginingPage).toHaveBeenCalledWith(email);

  // Whoever signs in by hand meanwhile keeps the page on which they type.
  stop.abort();
  secretStore.resolve(undefined);
  await started;
  expect(pages.openInitialLoginPage).not.toHaveBeenCalled();
});
