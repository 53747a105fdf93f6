/*
 * Checks a feed for a newer signed version, downloads it on request and makes it the version that
 * the next start runs. A check stores the manifest it has verified as the offer, a download passes
 * that offer to downloadPackage and the installer, and the unpacked version is then remembered as
 * downloaded. Only that remembered version is activated, either by the quit handler or by
 * quitAndInstall. A check needs configure and setFeedUrl first, and its outcome reaches listeners
 * as events and the caller through the promise.
 */
import { createPublicKey, type KeyObject, verify } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { rm } from 'node:fs/promises';
import { compareVersions, validateStrict } from 'compare-versions';
import { z } from 'zod';
import type { UpdateInfo, UpdateProgress } from '#common/bridge/updater.ts';
import type { HostApp } from '../host/index.ts';
import type { Logger } from '../monitor/logger.ts';
import { downloadPackage, fetchFromFeed } from './downloadPackage.ts';
import type { UpdateInstaller } from './UpdateInstaller.ts';

const checkTimeoutMs = 30_000;

/** `<feed>/<channel>.json`. `path` leads from there to a gzipped tar of the application's folder. */
const manifest = z.object({
  // It also names a folder.
  version: z.string().refine(validateStrict),
  path: z.string(),
  size: z.number().int().positive(),
  sha256: z.string().regex(/^[\da-f]{64}$/),
  /** Made with the edition's key over version, size and digest, each on a line. */
  signature: z.base64(),
});

export interface FeedEvents {
  checking: [];
  available: [info: UpdateInfo];
  notAvailable: [info: UpdateInfo];
  progress: [progress: UpdateProgress];
  downloaded: [info: UpdateInfo];
  failed: [error: unknown];
}

export interface FeedSettings {
  logger: Logger;
  channel: string;
  installOnQuit: boolean;
}

type App = Pick<HostApp, 'version' | 'quit' | 'relaunch' | 'onQuit'>;

/** Reads an update feed and installs what it offers. It downloads on request only and never downgrades. */
export class UpdateFeedClient extends EventEmitter<FeedEvents> {
  readonly #app: App;
  readonly #installer: UpdateInstaller;
  readonly #publicKey: KeyObject;
  #settings: FeedSettings | undefined;
  #feedUrl = '';
  /**
   * Replaced or cleared by each check that succeeds. A failed check leaves the earlier offer in
   * place.
   */
  #offer: (z.output<typeof manifest> & { url: URL }) | undefined;
  /**
   * Set only after unpacking has finished, so #install can't activate a version whose folder is
   * incomplete.
   */
  #downloadedVersion: string | undefined;

  constructor(app: App, installer: UpdateInstaller, publicKey: string) {
    super();
    this.#publicKey = createPublicKey({
      key: Buffer.from(publicKey, 'base64'),
      format: 'der',
      type: 'spki',
    });
    this.#app = app;
    this.#installer = installer;
  }

  configure(settings: FeedSettings): void {
    this.#settings = settings;
    // The handler looks for a downloaded version when it runs, not now, so it picks up a download
    // finished later and does nothing without one.
    if (settings.installOnQuit) this.#app.onQuit(async () => void (await this.#install()));
  }

  setFeedUrl(url: string): void {
    this.#feedUrl = url;
  }

  /** Resolves to nothing before `configure`. */
  async checkForUpdates(): Promise<{ version: string; available: boolean } | undefined> {
    if (!this.#settings) return undefined;
    this.emit('checking');
    try {
      const url = new URL(`${this.#feedUrl}/${this.#settings.channel}.json`);
      const response = await fetchFromFeed(url, AbortSignal.timeout(checkTimeoutMs));
      const offer = manifest.parse(await response.json());
      const { version } = offer;
      // With 1.0.0 running, 1.1.0 compares as 1 and is available. 1.0.0 gives 0 and 0.9.0 gives
      // -1, so neither is offered.
      const available = compareVersions(version, this.#app.version) > 0;
      // Throws before the offer is stored, so a manifest whose signature doesn't match can't reach
      // downloadUpdate.
      if (available) this.#verify(offer);
      // The path is resolved against the manifest's own URL: `a.tar.gz` named in
      // `feed/latest.json` leads to `feed/a.tar.gz`.
      this.#offer = available ? { ...offer, url: new URL(offer.path, url) } : undefined;
      this.emit(available ? 'available' : 'notAvailable', { version });
      return { version, available };
    } catch (error) {
      this.emit('failed', error);
      throw error;
    }
  }

  /** Downloads, verifies and unpacks the version of the last check. */
  async downloadUpdate(signal: AbortSignal): Promise<void> {
    // Read once, so that a check that ends during the download can't swap the version halfway.
    const offer = this.#offer;
    let archive: string | undefined;
    try {
      if (!offer) throw new Error('The feed has offered no update');
      // prepareDownload deletes the folders of earlier downloads, so a version remembered from
      // before could no longer be activated.
      this.#downloadedVersion = undefined;
      archive = await this.#installer.prepareDownload();
      await downloadPackage(offer, archive, {
        signal,
        onProgress: (progress) => this.emit('progress', progress),
      });
      await this.#installer.unpack(archive, offer.version, signal);
      // A cancel that arrives just as unpacking ends must not leave the version marked as
      // downloaded.
      signal.throwIfAborted();
      this.#downloadedVersion = offer.version;
      this.emit('downloaded', { version: offer.version });
    } catch (error) {
      // Listeners don't hear of a cancel as a failure, but the promise still rejects.
      if (!signal.aborted) this.emit('failed', error);
      throw error;
    } finally {
      if (archive) await rm(archive, { force: true });
    }
  }

  async quitAndInstall(): Promise<void> {
    if (!(await this.#install())) return;
    this.#app.relaunch();
    await this.#app.quit();
  }

  #verify({ version, size, sha256, signature }: z.output<typeof manifest>): void {
    // For version 1.1.0 and size 5 the text is `1.1.0`, `5` and the digest on three lines, with no
    // newline at the end. Order and separator must match what was signed.
    const signed = Buffer.from([version, size, sha256].join('\n'));
    // Null leaves the digest algorithm to the type of the key, as Ed25519 keys require.
    if (verify(null, signed, this.#publicKey, Buffer.from(signature, 'base64'))) return;
    const message = `The update ${version} isn't signed by the maker of this application`;
    throw Object.assign(new Error(message), { code: 'ERR_UPDATER_INVALID_SIGNATURE' });
  }

  /**
   * A failed activation is logged, emitted and returned as false, so quitAndInstall neither
   * relaunches nor quits.
   */
  async #install(): Promise<boolean> {
    if (!this.#downloadedVersion) return false;
    const activated = await this.#installer.activate(this.#downloadedVersion);
    if (activated.isOk()) return true;
    const { code, reason } = activated.value;
    this.#settings?.logger.error(`install failed. code: ${code}, reason: ${reason}`);
    this.emit('failed', Object.assign(new Error(reason), { code }));
    return false;
  }
}
