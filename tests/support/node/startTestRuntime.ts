/*
 * Assembles the main process's account services by hand around a windowless host, in the order in
 * which they depend on each other: stores, host and bridge first, then the account runtime, the
 * features that use it, and last the account manager's fragment. They share one set of stores,
 * accounts and events, so what `signIn` starts is what a page sees through the bridge. Callbacks
 * that would need a window throw. Callers have to call `stop`, which shuts the parts down and
 * closes the databases.
 */
import { EventEmitter } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setDefaultCACertificates } from 'node:tls';
import { getServerEntryPointAndConfig } from 'corvane-login-sdk';
import { BridgeModule } from 'desktop-bridge';
import type { DevService } from '../../../dev-service/index.ts';
import { BridgeChannel } from '../../../src/common/bridge/index.ts';
import type { ApplicationEvents } from '../../../src/main/appStartup/services.ts';
import { setUpAccountRuntime } from '../../../src/main/appStartup/setUpAccountRuntime.ts';
import { setUpAttachments } from '../../../src/main/appStartup/setUpAttachments.ts';
import { setUpMailExport } from '../../../src/main/appStartup/setUpMailExport.ts';
import { setUpPstMailboxes } from '../../../src/main/appStartup/setUpPstMailboxes.ts';
import { createAccountManagerOperations } from '../../../src/main/auth/accountManagerOperations.ts';
import { createAccountMarks } from '../../../src/main/auth/accountMarks.ts';
import type { AuthContext } from '../../../src/main/auth/authContext.ts';
import { createOfflineAccounts } from '../../../src/main/auth/offlineAccounts.ts';
import { getAccountParameters } from '../../../src/main/auth/restoreAccount.ts';
import { createTokenRecovery } from '../../../src/main/auth/tokenRecovery.ts';
import { startTransfers } from '../../../src/main/host/index.ts';
import {
  createAccountManagerFragment,
  loginAccount,
} from '../../../src/main/service/accountInstance/index.ts';
import { createAccountCookies } from '../../../src/main/service/cookies/index.ts';
import { createSaveAs } from '../../../src/main/service/downloadFile/createSaveAs.ts';
import { writeReadableStreamToFile } from '../../../src/main/service/downloadFile/writeStreamToFile.ts';
import { createOpenFileHandler } from '../../../src/main/service/handOff/index.ts';
import type { CacheExtent } from '../../../src/main/service/offlineCache/index.ts';
import {
  ACCOUNT_TYPE,
  getDeviceId,
  openLocalStores,
} from '../../../src/main/service/storage/index.ts';
import { createTranslation } from '../../../src/main/utils/translation.ts';
import { unwrap } from '../common/unwrap.ts';
import { createWindowlessHost } from './createWindowlessHost.ts';

export type TestRuntime = Awaited<ReturnType<typeof startTestRuntime>>;

/**
 * Runs the main process's accounts without a window: the real databases, request clients,
 * synchronisation and push, and their bridge fragments.
 */
export async function startTestRuntime(
  service: Pick<DevService, 'url' | 'control' | 'certificateFile'>,
  options: {
    /** Keeps the data after `stop`, for instance for a restart. A temporary folder by default. */
    userRootPath?: string;
    /** The client that the logins are issued to. */
    clientId?: string;
    /** What the disk has room for. Everything by default. */
    cacheRoom?: ReadonlySet<CacheExtent>;
  } = {},
) {
  const { clientId = 'test', cacheRoom } = options;
  // Only a folder that is made here is deleted by `stop`; one that the caller passes is the
  // caller's to remove.
  const userRootPath = options.userRootPath ?? (await mkdtemp(join(tmpdir(), 'corvane-runtime-')));
  // For the push connection, which uses TLS.
  setDefaultCACertificates([await readFile(service.certificateFile, 'utf8')]);
  const stores = unwrap(
    await openLocalStores(userRootPath, { getSystemKey: async () => undefined }),
  );
  const transfers = await startTransfers(join(userRootPath, 'transfer.json'));
  const { host, system } = createWindowlessHost(userRootPath, transfers);
  const bridge = new BridgeModule(BridgeChannel);
  const events = new EventEmitter<ApplicationEvents>();
  const client = {
    clientId,
    userAgent: 'CorVane/test',
    appVersion: '1.0.0',
    autoDiscoverUrls: [`${service.url}/autoDiscover`],
    cookies: createAccountCookies(host.session()),
  };

  // `accountManager` is a `const` assigned further down, so calling this before the setup has got
  // that far would throw.
  const announceAccountList = () => accountManager.send('accountListChanged');
  const { accounts, connections, scheduler, pstDataSource } = setUpAccountRuntime({
    host,
    bridge,
    events,
    t: createTranslation('en').t,
    telemetry: {},
    stores,
    client,
    announceAccountList,
    onAccountStarted: (account) => events.emit('accountStarted', account),
    // The set is consulted at each question, so a test can change it while the runtime runs. With
    // only 'recentMail' in it, 'allMail' gets false, which `??` keeps; without a set the answer is
    // true.
    hasRoomForCache: async (extent) => cacheRoom?.has(extent) ?? true,
  });
  const backgroundWork = Promise.withResolvers<void>();
  // Not awaited, because the promise settles only through `startBackgroundWork`, which the caller
  // gets when this function returns.
  void scheduler.runWithBackgroundWorkSuspended(() => backgroundWork.promise);
  const { t } = createTranslation('en');
  // Hands the work back and keeps no record of it, so `stop` doesn't wait for it.
  const quitGuard = { trackWork: <T>(work: Promise<T>) => work };
  const services = { host, bridge, events, accounts, stores, pstDataSource, quitGuard, t };
  const openFileHandler = createOpenFileHandler();
  // The downloads folder lies inside `userRootPath`, so files saved there disappear together with
  // a temporary profile.
  const saveAs = createSaveAs({
    dialogs: host.dialogs,
    downloadsPath: host.app.paths.downloads,
    quitGuard,
    write: writeReadableStreamToFile,
    t,
  });
  setUpAttachments({ ...services, openFileHandler, saveAs });
  const mainWindow = { getHostWindow: () => undefined };
  const appStatus = { homepageLoaded: async () => undefined };
  setUpPstMailboxes({ ...services, appStatus, mainWindow });
  setUpMailExport({ ...services, appStatus, mainWindow });
  // Sign-in, token recovery, offline accounts and the account manager all build on this context,
  // so the marks that `signIn` clears are the ones that the others hold.
  const context: AuthContext = {
    stores,
    accounts,
    client,
    announceAccountList,
    marks: createAccountMarks(),
    t: createTranslation('en').t,
    getLanguage: () => 'en',
  };
  const recoverAccountToken = createTokenRecovery({
    ...context,
    host,
    mainWindow: { getHostWindow: needsWindow, show: needsWindow },
    isOnHomePage: () => false,
    isOnClassicHomePage: () => false,
    requestClassicRelogin: needsWindow,
  });
  const { retryAccount, restoreAccounts } = createOfflineAccounts({
    context,
    recoverAccountToken,
    showMultiAccountUi: true,
    pages: { isOnHomePage: () => true, openHomePage: needsWindow },
    login: { enterHomePage: needsWindow, ensureEmlHandler: () => undefined },
  });
  const accountManager = createAccountManagerFragment(
    createAccountManagerOperations({
      context,
      connections,
      retryAccount,
      showMultiAccountUi: true,
      addAccountWindow: {
        // The default is evaluated only when no address is given. With an address the account is
        // signed in directly; without one the promise rejects, since a user would have to type it.
        open: async (_flow, email = needsWindow()) => void (await signIn(email)),
        close: needsWindow,
        flowOf: needsWindow,
      },
      logout: { logoutClassicAccount: needsWindow, leaveHomePage: async () => undefined },
    }),
  );
  // From here on, pages can reach the account manager, and `announceAccountList` has a fragment to
  // send through.
  bridge.registerFragment(accountManager);

  /** Signs an account in without the login page, and resolves to its running instance. */
  async function signIn(email: string) {
    // The tokens are issued to the same client that the discovery request below names. With
    // `seedSignedInProfile` that is the edition's own client, otherwise 'test'.
    const tokens = service.control.signIn({ email, clientId });
    const { autoDiscoverUrls: urls, userAgent, appVersion, cookies } = client;
    const serverEntryPointAndConfig = unwrap(
      await getServerEntryPointAndConfig({ urls, email, clientId, userAgent, lang: 'en' }),
    );
    // The control says `expiresInSeconds`, while the login reads `expiresInSecond`.
    const tokenInfo = { ...tokens, expiresInSecond: tokens.expiresInSeconds };
    const login = await loginAccount({
      ...getAccountParameters(context, recoverAccountToken),
      accounts,
      appVersion,
      userAgent,
      cookies,
      outcome: { serverEntryPointAndConfig, tokenInfo },
      deviceId: unwrap(getDeviceId(stores.systemStorage)),
    });
    // The result is unwrapped only after this, so the marks are cleared and the list is announced
    // even when the login has failed.
    context.marks.clear(email);
    announceAccountList();
    return unwrap(login).instance;
  }

  return {
    accounts,
    bridge,
    events,
    stores,
    system,
    openFileHandler,
    userRootPath,
    scheduler,
    /** The offline cache waits for this, so that it doesn't fetch mail behind a test's back. */
    startBackgroundWork: () => backgroundWork.resolve(),
    /** Resumes the stored logins of these accounts, as a restart does. */
    restoreAccounts,

    signIn,

    async stop() {
      // Asks the stores rather than the running instances, so it also covers accounts that an
      // earlier run left in this profile. It therefore has to come before the stores close.
      const all = unwrap(await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE }));
      await Promise.all(all.map(({ email }) => accounts.disposeInstance(email)));
      // Runs the quit listeners and waits for them while the databases are still open, so that
      // they can finish their writes.
      await system.quit();
      await stores.close();
      // The retries outlast files that are still busy for a moment after closing.
      if (!options.userRootPath)
        await rm(userRootPath, { recursive: true, force: true, maxRetries: 10 });
    },
  };
}

/**
 * Returning `never` lets it stand in for a callback of any result type, and for a missing value as
 * in `open`. It throws when it is called, not when it is passed, so the setup succeeds and only a
 * test that gets as far as a window fails.
 */
function needsWindow(): never {
  throw new Error('This needs a window: test it end to end.');
}
