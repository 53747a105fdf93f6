import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createWindowlessHost, unwrap } from 'corvane-testing/node';
import { expect, it, onTestFinished, vi } from 'vitest';
import {
  ACCOUNT_TYPE,
  AppConfigKey,
  type LocalStores,
  openLocalStores,
} from '../service/storage/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { startAccounts } from './startAccounts.ts';

const email = 'clara@northmere.example';
const systemKey = Buffer.alloc(32, 1);

/** A user-data root with a saved login, which a key of the system protects. */
async function saveLogin() {
  const root = await mkdtemp(join(tmpdir(), 'start-accounts-'));
  onTestFinished(() => rm(root, { recursive: true, maxRetries: 10 }));
  const earlier = unwrap(await openLocalStores(root, { getSystemKey: async () => systemKey }));
  const account = { email, type: ACCOUNT_TYPE.CORVANE, name: '', connectionConfig: '' };
  await earlier.accountRepository.add({ ...account, relativeDataPath: '' });
  await earlier.accountList.recordSuccessfulLogin(email);
  const user = unwrap(await earlier.openUserStorage(email));
  await user.setAppConfig(AppConfigKey.RefreshToken, 'token');
  await user.close();
  await earlier.close();
  return root;
}

function createOptions(stores: LocalStores) {
  const stop = new AbortController();
  return {
    stop,
    context: { stores, t: createTranslation('en').t },
    host: createWindowlessHost('').host,
    pages: { scheduleLoginingPage: vi.fn(), openInitialLoginPage: vi.fn() },
    savedLogin: { run: vi.fn(), signal: stop.signal },
    offlineAccounts: { restoreAccounts: vi.fn() },
    showMultiAccountUi: false,
  };
}

it('shows a page while the system waits for its secret store to be unlocked', async () => {
  const root = await saveLogin();
  const secretStore = Promise.withResolvers<undefined>();
  const stores = unwrap(await openLocalStores(root, { getSystemKey: () => secretStore.promise }));
  onTestFinished(() => stores.close());
  const { stop, pages, ...options } = createOptions(stores);
  const started = startAccounts({ ...options, pages });
  expect(pages.scheduleLoginingPage).toHaveBeenCalledWith(email);

  // Whoever signs in by hand meanwhile keeps the page on which they type.
  stop.abort();
  secretStore.resolve(undefined);
  await started;
  expect(pages.openInitialLoginPage).not.toHaveBeenCalled();
});

it('can unlock the secret store after all, and keeps the saved login until then', async () => {
  const getSystemKey = vi.fn<() => Promise<Buffer | undefined>>(async () => undefined);
  const stores = unwrap(await openLocalStores(await saveLogin(), { getSystemKey }));
  onTestFinished(() => stores.close());
  const { pages, savedLogin, host, ...options } = createOptions(stores);
  const showMessageBox = vi.fn(async () => 1);
  const start = () =>
    startAccounts({
      ...options,
      pages,
      savedLogin,
      host: { dialogs: { ...host.dialogs, showMessageBox } },
    });
  await start();
  expect(pages.openInitialLoginPage).toHaveBeenCalledOnce();

  getSystemKey.mockResolvedValueOnce(undefined).mockResolvedValue(systemKey);
  showMessageBox.mockResolvedValue(0);
  await start();
  expect(showMessageBox).toHaveBeenCalledTimes(3);
  expect(savedLogin.run).toHaveBeenCalledWith(
    expect.objectContaining({ email, refreshToken: 'token' }),
  );
});
