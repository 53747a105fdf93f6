/*
 * Turns page calls, manual checks and background triggers into calls on the update service, and
 * tells the pages and the tracker how they went. A check first fetches the feed's URL and then
 * hands it to the service. What the service returns becomes tracker reports, while the events it
 * emits set #activity and go to the pages. Three flags, for a manual check, a postponed update and
 * a running installation, keep background updates out of the user's way.
 */
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import { BridgeFragment } from 'desktop-bridge';
import { keepFixedWords } from 'pextra-trace';
import type { UpdaterContract, UpdaterSnapshot } from '#common/bridge/updater.ts';
import { getLogger } from '../monitor/logger.ts';
import type { ServiceTrace } from '../monitor/telemetry.ts';
import type { SingleWindow } from '../window/createSingleWindow.ts';
import type { UpdateServiceModule } from './UpdateServiceModule.ts';
import type { UpdateReport } from './updateReport.ts';
import { toUpdaterError } from './updaterError.ts';

const logger = getLogger('main.updater');

export interface UpdaterHelperOptions {
  service: UpdateServiceModule;
  appVersion: string;
  /** Resolves to the feed's base URL. */
  getUpdaterUrl(): Promise<EitherResult<string, BasicError & { telemetryCode?: string }>>;
  trace: ServiceTrace | undefined;
  report(report: UpdateReport): void;
  window: SingleWindow;
  showErrorBox(title: string, message: string): void;
  /** Resolves to false when the user would rather keep working. */
  confirmQuit(): Promise<boolean>;
}

/**
 * Connects the update service with the update source, the pages and the tracker. An automatic check
 * downloads quietly and never opens a window; a manual one waits for the user at each step.
 */
export class UpdaterHelper {
  readonly fragment: BridgeFragment<UpdaterContract>;
  readonly #options: UpdaterHelperOptions;
  /**
   * Lets a check that still waits for its URL notice that a newer one has begun.
   */
  #checkGeneration = 0;
  /**
   * Holds background updates back from the start of a manual check until the window closes or
   * fails to open.
   */
  #isManualCheck = false;
  /**
   * Nothing resets this, so putting an update off stops background updates for as long as this
   * object lives.
   */
  #isRemindLater = false;
  #isQuittingToInstall = false;
  /** Kept for the updater page, which loads after the check that opened it has begun. */
  #activity: UpdaterSnapshot['activity'];

  constructor(options: UpdaterHelperOptions) {
    this.#options = options;
    const { service, appVersion, window } = options;
    // Wraps a page's call so that it returns at once. The page learns the outcome from the events
    // sent later.
    const logged = (name: string, run: () => unknown) => () => {
      logger.debug(`[updater] api: ${name}`);
      void run();
    };
    this.fragment = new BridgeFragment<UpdaterContract>('updater', {
      getCurrentState: () => ({
        state: service.updateState,
        currentVersion: appVersion,
        latestVersion: service.latestVersion,
        // An update that is ready matters more than a later check that has failed.
        activity:
          service.updateState === 'Downloaded' && this.#activity?.type === 'failed'
            ? undefined
            : this.#activity,
      }),
      downloadUpdate: logged('downloadUpdate', () => this.downloadUpdate()),
      quitAndInstallAsync: logged('quitAndInstallAsync', () => this.#quitAndInstall()),
      remindMeLaterAsync: logged('remindMeLaterAsync', () => {
        this.#isRemindLater = true;
      }),
      cancel: logged('cancel', () => {
        service.cancelDownloading();
        // cancelDownloading does nothing outside Downloading, so the activity is cleared only if
        // the service really is idle afterwards.
        if (service.updateState === 'Idle') this.#activity = undefined;
      }),
      openUpdateWindow: async () => void (await this.createUpdateWindow()),
    });
    window.onClosed(() => {
      this.#isManualCheck = false;
    });
    this.#followService();
  }

  async checkForUpdateManual(): Promise<EitherResult<undefined>> {
    // Set before the first await, so that no background update begins while the window opens.
    this.#isManualCheck = true;
    this.#activity = { type: 'checking' };
    this.fragment.send('CheckingForUpdate');
    const opened = await this.createUpdateWindow();
    if (opened.isErr()) {
      // No window means no onClosed to clear the flag, and background updates would stay off.
      this.#isManualCheck = false;
      return opened;
    }
    const checked = await this.checkForUpdate('manual');
    if (checked.isErr()) {
      logger.error('[updater] manual checkForUpdate failed', checked.value);
      // A failure of getUpdaterUrl never reaches the service and raises no UpdateError event, so
      // this is what shows it to the page.
      this.#pushError(checked.value);
    }
    return checked;
  }

  async checkForUpdate(trigger: string): Promise<EitherResult<undefined>> {
    const { service, getUpdaterUrl, report } = this.#options;
    const generation = ++this.#checkGeneration;
    const check = { kind: 'check', trigger } as const;
    const source = await getUpdaterUrl();
    // A newer check has taken over. Of two quick calls the first holds 1, finds the counter at 2
    // and ends without reporting or touching the service.
    if (generation !== this.#checkGeneration) return ok();
    if (source.isErr()) {
      // telemetryCode, where there is one, says more than the general code, for instance
      // `http:503`.
      const code = source.value.telemetryCode ?? source.value.code;
      report({ ...check, result: 'failed', stage: 'update_source', code });
      return source;
    }
    const checked = await service.checkForUpdate(source.value);
    if (checked.isErr()) {
      report({ ...check, result: 'failed', stage: 'update_feed', code: checked.value.code });
      return checked;
    }
    // Without a value the service has skipped the check, and there is nothing to report.
    if (checked.value) {
      const { available, version } = checked.value;
      report({ ...check, result: available ? 'available' : 'not_available', version });
    }
    return ok();
  }

  /** Checks and downloads without the user, unless they are busy with the updater or put it off. */
  async updateInBackground(trigger: string): Promise<void> {
    // A function, because the user may open the updater or put it off while the check runs, so the
    // answer is needed again before the download.
    const isWanted = () =>
      !this.#isManualCheck && !this.#isRemindLater && !this.#isQuittingToInstall;
    if (!isWanted()) return;
    await this.checkForUpdate(trigger);
    // A check that recognises a version already downloaded ends in Downloaded, so it isn't fetched
    // twice.
    if (isWanted() && this.#options.service.updateState === 'UpdateAvailable') {
      await this.downloadUpdate();
    }
  }

  async downloadUpdate(): Promise<void> {
    const { service, report } = this.#options;
    const downloaded = await service.downloadUpdate();
    if (downloaded.isErr()) {
      // Fields are picked by name, which keeps the error's reason out of the report.
      const { code, version, startedAt, durationMs } = downloaded.value;
      const timing = { version, startedAt, durationMs };
      report({ kind: 'download', result: 'failed', stage: 'download', code, ...timing });
    } else if (downloaded.value) {
      // A skipped or cancelled download has no value and is reported as neither success nor
      // failure.
      report({ kind: 'download', result: 'success', ...downloaded.value });
    }
  }

  async createUpdateWindow(): Promise<EitherResult<undefined>> {
    try {
      await this.#options.window.show();
      return ok();
    } catch (exception) {
      const { reason } = toUpdaterError(exception);
      const failure = { code: 'UPDATER_WINDOW_INITIALIZATION_FAILED', reason };
      logger.error('update window init failed', failure);
      // The page that would show the error isn't there, so it goes to an error box.
      this.#options.showErrorBox('Module initialization failed', reason);
      return err(failure);
    }
  }

  async #quitAndInstall(): Promise<void> {
    const { service, window, confirmQuit } = this.#options;
    // A second request while the first still waits for confirmation must not ask again. The flag
    // also holds background updates back.
    if (this.#isQuittingToInstall) return;
    this.#isQuittingToInstall = true;
    try {
      if (!(await confirmQuit())) return;
      await window.close();
      await service.forceQuitAndInstall();
      // Still running: the update could not be installed.
      if (this.#activity?.type === 'failed') await this.createUpdateWindow();
    } finally {
      // Also reached when the user declines or the installation fails; otherwise no later attempt
      // would get past the test at the top.
      this.#isQuittingToInstall = false;
    }
  }

  #followService(): void {
    const { service, trace } = this.#options;
    const { fragment } = this;
    service.on('CheckingForUpdate', () => {
      this.#activity = { type: 'checking' };
      fragment.send('CheckingForUpdate');
    });
    for (const [name, activity] of [
      ['UpdateAvailable', undefined],
      ['UpdateNotAvaiable', { type: 'upToDate' }],
      ['StartDownload', { type: 'downloading' }],
      ['UpdateDownloaded', undefined],
    ] as const) {
      service.on(name, (info) => {
        // Set before sending, so that a page asking for the snapshot on receipt gets the matching
        // activity. Undefined clears it where the service's state says enough.
        this.#activity = activity;
        fragment.send(name, info);
      });
    }
    service.on('DownloadProgress', (progress) => {
      // Keeps the latest progress for a page that opens in the middle of a download.
      this.#activity = { type: 'downloading', progress };
      fragment.send('DownloadProgress', progress);
    });
    service.on('UpdateError', (error) => {
      // The system quotes paths, which hold the user's name.
      trace?.logError({ code: error.code, reason: keepFixedWords(error.reason) });
      this.#pushError(error);
    });
  }

  #pushError({ code, reason }: BasicError): void {
    // The snapshot keeps only the code, so a page that loads later doesn't get the reason, which
    // goes out with the message alone.
    this.#activity = { type: 'failed', code };
    this.fragment.send('UpdateError', { code, reason });
  }
}
