import { sampleEmail, startTestRuntime } from 'corvane-testing/node';
import { expect, it, onTestFinished, vi } from 'vitest';
import { startDevService } from '../../../dev-service/index.ts';
import { createTranslation } from '../utils/translation.ts';
import { createAccountMarks } from './accountMarks.ts';
import type { AccountPages } from './accountPages.ts';
import type { AuthContext } from './authContext.ts';
import { createOfflineAccounts } from './offlineAccounts.ts';

it('gives the empty home page of the multi-account interface its account, unless that was logged out', async () => {
  const service = await startDevService();
  const runtime = await startTestRuntime(service);
  onTestFinished(async () => {
    await runtime.stop();
    await service.stop();
  });
  const { stores, accounts } = runtime;
  await runtime.signIn(sampleEmail);
  await accounts.disposeInstance(sampleEmail);
  const client = { clientId: 'test', autoDiscoverUrls: [`${service.url}/autoDiscover`] };
  const login = { enterHomePage: vi.fn(), ensureEmlHandler: vi.fn() };
  const offlineAccounts = createOfflineAccounts({
    context: {
      stores,
      accounts,
      marks: createAccountMarks(),
      client: client as unknown as AuthContext['client'],
      t: createTranslation('en').t,
      getLanguage: () => 'en',
      announceAccountList: vi.fn(),
    },
    recoverAccountToken: vi.fn(),
    pages: { isOnHomePage: () => true, openHomePage: vi.fn() } as unknown as AccountPages,
    login,
    showMultiAccountUi: true,
  });

  stores.systemStorage.setSystemConfig(`EnableDesktopOffline:${sampleEmail}`, false);
  const { signal } = new AbortController();
  await offlineAccounts.goOnOffline(sampleEmail, { code: 'TIMEOUT', reason: '' }, signal);
  expect((await offlineAccounts.retryAccount(sampleEmail)).isOk()).toBe(true);
  expect(login.enterHomePage).toHaveBeenCalledOnce();

  await accounts.disposeInstance(sampleEmail);
  await stores.accountRepository.retainCorvaneAccount(sampleEmail);
  expect((await offlineAccounts.retryAccount(sampleEmail)).value).toMatchObject({
    code: 'DESKTOP_ACCOUNT_INSTANCE_NOT_REGISTERED',
  });
});
