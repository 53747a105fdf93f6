/*
 * Chooses how the start ends: it loads the saved login, offers retries while the secret store is
 * locked, and then either resumes that login or opens the initial login page. The loop leaves one
 * result in `saved`, on which the rest branches. With the interface for several accounts, the
 * restoring of the others is started just before the resumed login and runs beside it.
 */
import { isSameEmail } from 'corvane-spec';
import { customConfiguration } from '#common/customConfig/index.ts';
import type { DesktopHost } from '../host/index.ts';
import { getLogger } from '../monitor/logger.ts';
import {
  ACCOUNT_TYPE,
  isSecretLocked,
  loadSavedLoginData,
  SystemConfigKey,
} from '../service/storage/index.ts';
import { getAppName } from '../utils/translation.ts';
import type { AccountPages } from './accountPages.ts';
import type { AuthContext } from './authContext.ts';
import type { OfflineAccounts } from './offlineAccounts.ts';
import type { SavedLoginResume } from './savedLogin.ts';

const logger = getLogger('main.index');

/** Ends the application's start: with the account that signed in last, or with the login page. */
export async function startAccounts({
  context: { stores, t },
  host,
  pages,
  savedLogin,
  offlineAccounts,
  showMultiAccountUi,
}: {
  context: Pick<AuthContext, 'stores' | 't'>;
  host: Pick<DesktopHost, 'dialogs'>;
  pages: Pick<AccountPages, 'openInitialLoginPage' | 'scheduleLoginingPage'>;
  savedLogin: Pick<SavedLoginResume, 'run' | 'signal'>;
  offlineAccounts: Pick<OfflineAccounts, 'restoreAccounts'>;
  showMultiAccountUi: boolean;
}): Promise<void> {
  // The login is protected, and the system may first ask the user to unlock its secret store.
  const latest = stores.systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser);
  // A failed read and an empty value both become the empty string, so the page is scheduled in
  // either case, before the load that may have to wait for the user.
  pages.scheduleLoginingPage((latest.isOk() && latest.value) || '');
  const loadLogin = () => loadSavedLoginData(stores, { orAnother: showMultiAccountUi });
  let saved = await loadLogin();
  // Only a locked store is worth a question; another error leaves the loop at once and leads to
  // the login page.
  while (saved.isErr() && isSecretLocked(saved.value) && !savedLogin.signal.aborted) {
    const asking = host.dialogs.showMessageBox({
      type: 'warning',
      title: getAppName(t),
      message: t('desktop.startup.loginLocked'),
      buttons: [t('desktop.startup.tryAgain'), t('misctext.relogin')],
      defaultId: 0,
      cancelId: 1,
    });
    // Where no dialog can be shown, the user signs in again.
    if ((await asking.catch(() => 1)) !== 0) break;
    stores.secrets.retrySystemKey();
    saved = await loadLogin();
  }
  if (saved.isErr()) {
    // After an abort, no login page may open from here.
    if (savedLogin.signal.aborted) return;
    const page =
      customConfiguration.oAuth.navigationMode === 'domain' ? 'domain-navigation' : 'input-email';
    logger.info(`[startup] enter first-login ${page} page (no autologin)`);
    await pages.openInitialLoginPage();
    return;
  }
  if (showMultiAccountUi) {
    const all = await stores.accountRepository.findByType({ type: ACCOUNT_TYPE.CORVANE });
    // A failed listing counts as no other accounts, so that it doesn't hold up the login. The
    // account that is resumed below is left out, as it would otherwise be restored twice.
    const others = (all.isOk() ? all.value : []).filter(
      ({ email, retainedOnly }) => !retainedOnly && !isSameEmail(email, saved.value.email),
    );
    // Not awaited, so the login below doesn't wait for the other accounts.
    void offlineAccounts.restoreAccounts(others.map(({ email }) => email));
  }
  await savedLogin.run(saved.value);
}
