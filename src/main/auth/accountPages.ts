import type { BasicError } from 'corvane-err-utils';
import type { TFunction } from 'i18next';
import type { AccountServerInfo } from '#common/bridge/globalData.ts';
import { customConfiguration } from '#common/customConfig/index.ts';
import type {
  CustomLoginPageParams,
  HomePageParams,
  LoginFailedPageParams,
  LoginingPageParams,
  LoginPageParams,
  PageParams,
} from '#common/pageParams/index.ts';
import { getLogger } from '../monitor/logger.ts';
import { SystemConfigKey, type SystemStorage } from '../service/storage/index.ts';
import { type MainWindow, MainWindowPageType } from '../window/mainWindow.ts';
import { describeLoginError } from './describeLoginError.ts';

const logger = getLogger('main.index');

/** A quicker login would wait for that page, only to replace it at once. */
const loginingPageDelayMs = 500;

/** The main window's pages from the first start to a signed-in user. */
export interface AccountPages {
  /** The page on which a user signs in; a notice says why they have to once more. */
  openInitialLoginPage(notice?: string): Promise<void>;
  /** Shows that a saved login is running, unless another page opens within a moment. */
  scheduleLoginingPage(email: string): void;
  /** Says why a login has failed. */
  openClassicLoginFailedPage(error: BasicError): Promise<void>;
  /** The service's URLs are unknown where an account could not be started. */
  openHomePage(serverInfo?: AccountServerInfo): Promise<void>;
  isOnHomePage(): boolean;
}

export function createAccountPages({
  mainWindow,
  systemStorage,
  getPageParams,
  t,
  appVersion,
  showMultiAccountUi,
}: {
  mainWindow: Pick<MainWindow, 'opened' | 'openWithType' | 'getCurrentType'>;
  systemStorage: Pick<SystemStorage, 'getSystemConfig'>;
  getPageParams: () => PageParams;
  t: TFunction;
  appVersion: string;
  showMultiAccountUi: boolean;
}): AccountPages {
  const { oAuth, features, update } = customConfiguration;
  let isLoginingPageDue = false;
  let loginingTimer: NodeJS.Timeout | undefined;
  let loginingPageLoad: Promise<void> | undefined;

  const load = (type: MainWindowPageType, params: object) =>
    mainWindow.openWithType(type, { 'app-view-params': JSON.stringify(params) });

  async function open(type: MainWindowPageType, params: object): Promise<void> {
    isLoginingPageDue = false;
    clearTimeout(loginingTimer);
    if (loginingPageLoad) await loginingPageLoad;
    await load(type, params);
  }

  async function openLoginingPage(email: string): Promise<void> {
    const params: LoginingPageParams = { ...getPageParams(), email };
    await load(MainWindowPageType.Logining, params).catch((error) =>
      logger.warn('opening the sign-in progress page failed', error),
    );
    loginingPageLoad = undefined;
  }

  return {
    openInitialLoginPage(notice) {
      if (oAuth.navigationMode !== 'domain') {
        const last = systemStorage.getSystemConfig(SystemConfigKey.LastestLoginUser);
        const email = (last.isOk() && last.value) || oAuth.sampleEmail;
        return open(MainWindowPageType.Login, {
          ...getPageParams(),
          email,
          notice,
        } satisfies LoginPageParams);
      }
      return open(MainWindowPageType.CustomLogin, {
        ...getPageParams(),
        domain: oAuth.navigationDomain,
      } satisfies CustomLoginPageParams);
    },
    scheduleLoginingPage(email) {
      isLoginingPageDue = true;
      void mainWindow.opened.then(() => {
        if (!isLoginingPageDue) return;
        loginingTimer = setTimeout(() => {
          loginingPageLoad = openLoginingPage(email);
        }, loginingPageDelayMs).unref();
      });
    },
    openClassicLoginFailedPage: (error) =>
      open(MainWindowPageType.LoginFailed, {
        ...getPageParams(),
        errorInfo: describeLoginError(error, t),
      } satisfies LoginFailedPageParams),
    openHomePage: ({ apiHost = '', apiPrefix = '' }: Partial<AccountServerInfo> = {}) =>
      open(MainWindowPageType.HomePage, {
        ...getPageParams(),
        apiHost,
        apiPrefix,
        features: {
          addtionalFontFamilies: features.addtionalFontFamilies,
          disableMailAttachmentPreview: features.disableMailAttachmentPreview,
          disablePrintMail: features.disablePrintMail,
          multiAccount: showMultiAccountUi,
          rendererRefreshScope: 'calendar-and-auxiliary',
        },
        appVersion,
        updaterEnabled: Boolean(update?.updateServerUrl || update?.updateConfigDownloadUrl),
      } satisfies HomePageParams),
    isOnHomePage: () => mainWindow.getCurrentType() === MainWindowPageType.HomePage,
  };
}
