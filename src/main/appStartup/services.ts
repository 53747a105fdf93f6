import type { EventEmitter } from 'node:events';
import type { EitherResult } from 'corvane-err-utils';
import type { BridgeFragment, BridgeModule } from 'desktop-bridge';
import type { TFunction } from 'i18next';
import type { AccountInfo } from '#common/bridge/accountManager.ts';
import type { AppContract } from '#common/bridge/app.ts';
import type { PageParams } from '#common/pageParams/index.ts';
import type { ServiceClient } from '../auth/authContext.ts';
import type { DesktopHost, HostWindow } from '../host/index.ts';
import type { Telemetry } from '../monitor/telemetry.ts';
import type { AppLanguage } from '../preference/appLanguage.ts';
import type { PreviewEml } from '../previewEml/index.ts';
import type { createProtocolRouter, ResourceSource } from '../protocol/index.ts';
import type {
  AccountInstance,
  AccountInstancesController,
} from '../service/accountInstance/index.ts';
import type { SaveAsResult, StreamSaver } from '../service/downloadFile/index.ts';
import type { AppStatusReady, OpenFileHandler } from '../service/handOff/index.ts';
import type { ConnectionStatusManager } from '../service/networkStatus/index.ts';
import type { PstDataSource } from '../service/pstMailbox/index.ts';
import type { BackgroundWorkScheduler } from '../service/scheduler/index.ts';
import type { LocalStores } from '../service/storage/index.ts';
import type { UserDataLocationStore } from '../service/userData/index.ts';
import type { UpdaterHelper } from '../updater/UpdaterHelper.ts';
import type { QuitGuard } from '../window/createQuitGuard.ts';
import type { SecureWindowFactory } from '../window/createSecureWindow.ts';
import type { MainWindow } from '../window/mainWindow.ts';

/** What features of the main process can react to without knowing each other. */
export interface ApplicationEvents {
  /** The main window shows its first page; work that can wait starts here. */
  started: [];
  /** Use the account's `lifecycleSignal` to learn when it ends. */
  accountStarted: [account: AccountInstance];
  /** An account was added or removed, or its status, its profile or the primary choice changed. */
  accountListChanged: [];
  newMail: [
    arrival: {
      accountId: string;
      mail: {
        folderId: string;
        mailId: string;
        subject: string;
        from: { name: string };
        otherCount: number;
      };
    },
  ];
  folderCountsChanged: [accountId: string];
}

/** What exists before the account list is open. */
export interface DesktopServices {
  host: DesktopHost;
  bridge: BridgeModule;
  router: ReturnType<typeof createProtocolRouter>;
  resources: ResourceSource;
  events: EventEmitter<ApplicationEvents>;
  userRootPath: string;
  userDataLocation: UserDataLocationStore;
  client: ServiceClient;
  telemetry: Telemetry;

  appLanguage: AppLanguage;
  t: TFunction;
  getPageParams(): PageParams;
  /** The application's display name. */
  title: string;

  createWindow: SecureWindowFactory;
  /** The window of a page that called over the bridge, by its `sender.id`. */
  getWindow(id: number): HostWindow | undefined;
  mainWindow: MainWindow;
  quitGuard: QuitGuard;
  /** Pushes requests, such as opening a mail, to the home page. */
  appFragment: BridgeFragment<AppContract>;
  /**
   * Closes the windows in which a user has opened web pages, such as the source of a mail: those of one
   * account, or all.
   */
  closeLinks(accountId?: string): Promise<void>;
  appStatus: AppStatusReady;
  openFileHandler: OpenFileHandler;
  previewEml: PreviewEml;
  /** Saves a file where the user chooses. */
  saveAs: StreamSaver<SaveAsResult>;

  /** What "Clear cache" deletes; a feature that caches on disk adds its own step. */
  cacheCleanup: (() => Promise<unknown>)[];
}

/** What a feature's `setUpX(services)` can use. */
export interface Services extends DesktopServices {
  stores: LocalStores;
  accounts: AccountInstancesController;
  connections: ConnectionStatusManager;
  scheduler: BackgroundWorkScheduler;
  pstDataSource: PstDataSource;
  listAccountInfos(): Promise<EitherResult<AccountInfo[]>>;
  /** Absent in an edition without an update source. */
  updater: UpdaterHelper | undefined;
}
