import { useObservable } from 'corvane-component';
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { observable } from 'corvane-utils';
import type { ReactNode } from 'react';
import { describe, expect, it, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { render, renderHook } from 'vitest-browser-react';
import {
  type AccountDirectory,
  AccountsProvider,
  AppContextProvider,
  type AppInterface,
  type CoreSDK,
  CoreSDKProvider,
  CrossAccountAppContextProvider,
  type GetAccountCoreSdk,
  useAccountAppApi,
  useAccounts,
  useAccountUserAgentApi,
  useApp,
  useAppLanguage,
  useCoreSDK,
  useCurrentTab,
  useGlobalModal,
  useRetryWhenOnline,
  useUserAgent,
  WithAccountContext,
} from './index.ts';

const doNothing = () => undefined;

const AccountName = () => <p>Mail of {useCoreSDK().accountId}</p>;

const createApp = (): AppInterface => ({
  mail: {
    showMailDetail: doNothing,
    openSearch: doNothing,
    replyMail: doNothing,
    forwardMail: doNothing,
    forwardMailAsAttachment: doNothing,
    sendAll: doNothing,
    viewMailSource: doNothing,
  },
  calendar: { showCalendar: doNothing },
  people: {},
  settings: {},
});

const createSdk = (accountId: string) => ({ accountId }) as CoreSDK;

test.each([
  [useApp, 'useAppContext must be used within a AppContextProvider'],
  [useUserAgent, 'useUserAgent must be used within a UserAgentContextProvider'],
  [useCoreSDK, 'useCoreSDK must be used within a CoreSDKProvider'],
  [useAccounts, 'useAccounts requires an AccountsProvider'],
  [useAppLanguage, 'useAppLanguage must be used within a AppLanguageProvider'],
  [useCurrentTab, 'Current tab context not found.'],
  [useGlobalModal, 'useGlobalModal must be used within a GlobalModalContextProvider'],
])('a seam without its provider fails with its message: %s', async (useSeam, message) => {
  vi.spyOn(console, 'error').mockReturnValue();
  await expect(renderHook(() => useSeam())).rejects.toThrow(message);
  await expect(
    renderHook(() => useSeam(), {
      wrapper: ({ children }) => <CoreSDKProvider coreSDK={undefined}>{children}</CoreSDKProvider>,
    }),
  ).rejects.toThrow(message);
  vi.restoreAllMocks();
});

it('reaches every account through the outermost host, whatever interface is in use', async () => {
  const own = createApp();
  const getApi = vi.fn(createApp);
  const wrapper = ({ children }: { children: ReactNode }) => (
    <CrossAccountAppContextProvider getApi={getApi}>
      <AppContextProvider api={own}>{children}</AppContextProvider>
    </CrossAccountAppContextProvider>
  );
  const { result, rerender } = await renderHook(
    (accountId: string = 'ann') => ({ used: useApp(), ofAccount: useAccountAppApi(accountId) }),
    { wrapper },
  );
  const first = result.current.ofAccount;
  expect(result.current.used).toBe(own);
  expect(getApi).toHaveBeenLastCalledWith('ann');

  await rerender('ann');
  expect(result.current.ofAccount).toBe(first);
  await rerender('bob');
  expect(result.current.ofAccount).not.toBe(first);

  const alone = await renderHook(() => [useAccountAppApi('ann'), useAccountUserAgentApi('ann')]);
  expect(alone.result.current).toEqual([undefined, undefined]);
});

it('retries a failed load each time the connection returns, and only then', async () => {
  const isSyncFailed = observable(true);
  const retry = vi.fn();
  const sdk = { isSyncFailed } as unknown as CoreSDK;
  function useOfflineView() {
    useRetryWhenOnline(retry);
    return useObservable(isSyncFailed);
  }
  const { result } = await renderHook(useOfflineView, {
    wrapper: ({ children }) => <CoreSDKProvider coreSDK={sdk}>{children}</CoreSDKProvider>,
  });
  expect(retry).not.toHaveBeenCalled();
  isSyncFailed.setValue(false);
  await expect.poll(() => retry.mock.calls).toHaveLength(1);
  isSyncFailed.setValue(true);
  await expect.poll(() => result.current).toBe(true);
  expect(retry).toHaveBeenCalledOnce();
  isSyncFailed.setValue(false);
  await expect.poll(() => retry.mock.calls).toHaveLength(2);
});

describe('WithAccountContext', () => {
  const listAccounts = (...accountIds: string[]) =>
    ok(accountIds.map((accountId) => ({ accountId, email: accountId })));

  it('never shows one account under the name of another, however late responses come', async () => {
    const responses = new Map<string, () => void>();
    const getAccountCoreSdk: GetAccountCoreSdk = (accountId) =>
      new Promise((resolve) => {
        const result =
          accountId === 'eve'
            ? err({ code: 'OFFLINE', reason: 'offline', message: 'Eve is offline' })
            : ok(createSdk(accountId));
        responses.set(accountId, () => resolve(result));
      });
    const accountList = observable(listAccounts('ann', 'bob', 'eve'));
    const show = (accountId: string) => (
      <AccountsProvider value={{ accountList, getAccountCoreSdk }}>
        <WithAccountContext
          accountId={accountId}
          getAccountCoreSdk={getAccountCoreSdk}
          renderLoading={() => 'Loading'}
          renderError={(error) => error.message}
        >
          <AccountName />
        </WithAccountContext>
      </AccountsProvider>
    );
    const { rerender, container } = await render(show('ann'));
    await rerender(show('bob'));
    responses.get('bob')?.();
    await expect.element(page.getByText('Mail of bob')).toBeVisible();
    responses.get('ann')?.();
    await rerender(show('eve'));
    expect(container.textContent).toBe('Loading');
    responses.get('eve')?.();
    await expect.element(page.getByText('Eve is offline')).toBeVisible();
  });

  it('follows an account that signs in again, and retries on request', async () => {
    let sdk: EitherResult<CoreSDK> = ok(createSdk('first'));
    const accountList = observable(listAccounts('ann', 'bob'));
    const directory: AccountDirectory = { accountList, getAccountCoreSdk: async () => sdk };
    await render(
      <AccountsProvider value={directory}>
        <WithAccountContext
          accountId="ann"
          getAccountCoreSdk={directory.getAccountCoreSdk}
          renderLoading={() => 'Loading'}
          renderError={(error, retry) => (
            <button type="button" onClick={retry}>
              {error.code}
            </button>
          )}
        >
          <AccountName />
        </WithAccountContext>
      </AccountsProvider>,
    );
    await expect.element(page.getByText('Mail of first')).toBeVisible();

    sdk = err({ code: 'EXPIRED', reason: 'expired' });
    accountList.setValue(listAccounts('bob'));
    await expect.element(page.getByRole('button', { name: 'EXPIRED' })).toBeVisible();
    sdk = ok(createSdk('second'));
    accountList.setValue(listAccounts('ann', 'bob'));
    await expect.element(page.getByText('Mail of second')).toBeVisible();

    sdk = err({ code: 'EXPIRED', reason: 'expired' });
    accountList.setValue(listAccounts('bob'));
    await expect.element(page.getByRole('button', { name: 'EXPIRED' })).toBeVisible();
    sdk = ok(createSdk('third'));
    await page.getByRole('button', { name: 'EXPIRED' }).click();
    await expect.element(page.getByText('Mail of third')).toBeVisible();
  });
});
