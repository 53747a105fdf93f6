/*
 * Puts a state in front of the feed client, so that checks, downloads and installs run only when
 * they fit, and turns thrown errors into Either results. init has to come first: it configures the
 * feed, subscribes to its events and leaves Uninitialized. After that the feed's events move the
 * state and go on to listeners under this service's own names. The methods step in where events
 * don't suffice, restoring the earlier state after a failed check and returning to Idle after a
 * failed or cancelled download.
 */
import { EventEmitter } from 'node:events';
import { release } from 'node:os';
import { type BasicError, type EitherResult, err, ok } from 'corvane-err-utils';
import type { UpdateEvents, UpdateState } from '#common/bridge/updater.ts';
import { getLogger } from '../monitor/logger.ts';
import { currentPlatform } from '../utils/platform.ts';
import { getActualOsArch } from '../utils/system/index.ts';
import { getPackageArch, getUpdateChannel } from './feedNames.ts';
import type { UpdateFeedClient } from './UpdateFeedClient.ts';
import { type DownloadTiming, toUpdaterError } from './updaterError.ts';

const logger = getLogger('main.updater.updateService');

export interface CheckResult {
  version: string;
  available: boolean;
}

/** The updater's state machine over the feed client. What the state doesn't allow is skipped. */
export class UpdateServiceModule extends EventEmitter<UpdateEvents> {
  readonly #feed: UpdateFeedClient;
  readonly #appVersion: string;
  #state: UpdateState = 'Uninitialized';
  #latestVersion = '';
  /**
   * Lets a later check that offers the same version go straight to Downloaded instead of asking
   * for a second download.
   */
  #downloadedVersion: string | undefined;
  /**
   * Set for as long as downloadUpdate runs. The state can't tell this alone, since it stays
   * UpdateAvailable until the first progress event.
   */
  #download: AbortController | undefined;

  constructor(feed: UpdateFeedClient, appVersion: string) {
    super();
    this.#feed = feed;
    this.#appVersion = appVersion;
  }

  get updateState(): UpdateState {
    return this.#state;
  }

  get latestVersion(): string {
    return this.#latestVersion;
  }

  init(): void {
    logger.info(
      `os: ${release()}, platform: ${currentPlatform}, arch: ${process.arch}, app version: ${this.#appVersion}`,
    );
    const channel = getUpdateChannel(this.#appVersion);
    this.#feed.configure({ logger, channel, installOnQuit: true });
    logger.info('current update channel', channel);
    // Adds new listeners on each call, so a second init would forward each event twice.
    this.#followFeed();
    this.#setState('Idle');
  }

  /** Resolves to an empty Ok when the check was skipped. */
  async checkForUpdate(baseUrl: string): Promise<EitherResult<CheckResult | undefined>> {
    // Remembered before it becomes CheckingForUpdate, so that a check without a result can go back
    // to it.
    const state = this.#state;
    logger.info(`checkForUpdate, state=${state}`);
    // After a cancel the state is already Idle while the aborted download is still winding down,
    // so #download has to be tested as well.
    if (['Uninitialized', 'CheckingForUpdate', 'Downloading'].includes(state) || this.#download) {
      logger.warn(`checkForUpdate Error, current state = ${state}`);
      return ok(undefined);
    }
    this.#setState('CheckingForUpdate');
    try {
      // The URL ends in platform and package architecture, such as `win32/x64`. The feed client
      // appends the channel's file name.
      const url = `${baseUrl}/${currentPlatform}/${getPackageArch(currentPlatform, getActualOsArch())}`;
      this.#feed.setFeedUrl(url);
      logger.info('update url:', url);
      // The feed's listeners run during this call. On success they have already moved the state
      // on; on failure they have set Idle, which the catch block overrides, so a state of
      // Downloaded before the check is Downloaded again after it.
      const result = await this.#feed.checkForUpdates();
      // Without a result no event follows, and no check would ever run again.
      if (!result) this.#setState(state);
      return ok(result);
    } catch (exception) {
      // What an earlier check has found, or a download has made ready, is still there.
      this.#setState(state);
      const error = toUpdaterError(exception);
      logger.error('checkForUpdate Error. reason:', error.reason);
      return err(error);
    }
  }

  /** Resolves to an empty Ok when the download was skipped or cancelled. */
  async downloadUpdate(): Promise<
    EitherResult<DownloadTiming | undefined, BasicError & DownloadTiming>
  > {
    logger.info(`downloadUpdate, state = ${this.#state}`);
    if (this.#state !== 'UpdateAvailable' || this.#download) {
      logger.warn(`update downloadUpdate Error, current state = ${this.#state}`);
      return ok(undefined);
    }
    const version = this.#latestVersion;
    this.#download = new AbortController();
    const { signal } = this.#download;
    // The wall clock gives the time of the start, and the monotonic one the duration, which a
    // clock change during the download can't distort.
    const [startedAt, start] = [Date.now(), performance.now()];
    const timing = () => ({
      version,
      startedAt,
      durationMs: Math.round(performance.now() - start),
    });
    try {
      // The installer clears away earlier versions when a download starts, so a check must not
      // find an old one ready.
      this.#downloadedVersion = undefined;
      this.emit('StartDownload', { version });
      await this.#feed.downloadUpdate(signal);
      return ok(signal.aborted ? undefined : timing());
    } catch (exception) {
      this.#setState('Idle');
      const error = toUpdaterError(exception);
      logger.error('downloadUpdate Error. reason:', error.reason);
      // A cancelled download rejects like a failed one, and only the signal tells them apart. A
      // real failure carries its timing along with the code.
      return signal.aborted ? ok(undefined) : err({ ...error, ...timing() });
    } finally {
      this.#download = undefined;
    }
  }

  cancelDownloading(): void {
    logger.info(`cancelDownloading, state = ${this.#state}`);
    if (this.#state !== 'Downloading') return;
    this.#download?.abort();
    this.#setState('Idle');
  }

  async forceQuitAndInstall(): Promise<void> {
    logger.info(`quitAndInstall, state = ${this.#state}`);
    if (this.#state === 'Downloaded') await this.#feed.quitAndInstall();
    else logger.warn(`quitAndInstall Error, current state = ${this.#state}`);
  }

  #followFeed(): void {
    const feed = this.#feed;
    feed.on('checking', () => this.emit('CheckingForUpdate'));
    feed.on('available', (info) => {
      // Once 1.1.0 is downloaded, a check that offers 1.1.0 again gives Downloaded and
      // UpdateDownloaded, while an offer of 1.2.0 gives UpdateAvailable.
      const isDownloaded = info.version === this.#downloadedVersion;
      this.#latestVersion = info.version;
      this.#setState(isDownloaded ? 'Downloaded' : 'UpdateAvailable');
      this.emit(isDownloaded ? 'UpdateDownloaded' : 'UpdateAvailable', info);
    });
    feed.on('notAvailable', (info) => {
      this.#setState('Idle');
      this.emit('UpdateNotAvaiable', info);
    });
    feed.on('failed', (exception) => {
      // Lasts after a failed download or installation. After a failed check, checkForUpdate puts
      // the earlier state back.
      this.#setState('Idle');
      const { code, reason } = toUpdaterError(exception);
      this.emit('UpdateError', { code, reason });
    });
    feed.on('progress', (progress) => {
      // Progress that arrives after a cancel would leave the state stuck.
      if (!this.#download || this.#download.signal.aborted) return;
      const { bytesPerSecond, percent, transferred, total } = progress;
      this.#setState('Downloading');
      logger.info(
        `Download speed: ${bytesPerSecond} - Downloaded ${percent}% (${transferred}/${total})`,
      );
      this.emit('DownloadProgress', progress);
    });
    feed.on('downloaded', (info) => {
      this.#downloadedVersion = info.version;
      this.#setState('Downloaded');
      this.emit('UpdateDownloaded', info);
    });
  }

  #setState(state: UpdateState): void {
    // Each progress event sets Downloading again, and returning early keeps the log to real
    // changes.
    if (state === this.#state) return;
    this.#state = state;
    logger.info(`set updateStatus = ${state}`);
  }
}
