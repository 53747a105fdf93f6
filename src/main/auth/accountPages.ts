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
import { SystemConfigKey, type SystemStorage } from '../service/storage/index.ts';
import { type MainWindow, MainWindowPageType } from '../window/mainWindow.ts';
import { describeLoginError } from './describeLoginError.ts';

/** The main window's pages from the first start to a signed-in user. */
export interface AccountPages {
  /** The page on which a user signs in; a notice says why they have to once more. */
  openInitialLoginPage(notice?: string): Promise<void>;
  openLoginingPage(email: string): Promise<void>;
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
  mainWindow: Pick<MainWindow, 'openWithType' | 'getCurrentType'>;
  systemStorage: Pick<SystemStorage, 'getSystemConfig'>;
  getPageParams: () => PageParams;
  t: TFunction;
  appVersion: string;
  showMultiAccountUi: boolean;
}): AccountPages {
  const { oAuth, features, update } = customConfiguration;
  const open = (type: MainWindowPageType, params: object) =>
    mainWindow.openWithType(type, { 'app-view-params': JSON.stringify(params) });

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
    openLoginingPage: (email) =>
      open(MainWindowPageType.Logining, { ...getPageParams(), email } satisfies LoginingPageParams),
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
