import { execFileSync, spawnSync } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { err, ok } from 'corvane-err-utils';
import { startTestServer, type TestServer } from 'corvane-httpclient/testing';
import { BridgeModule } from 'desktop-bridge';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { BridgeChannel } from '#common/bridge/index.ts';
import { edition } from '#common/customConfig/editions/local.ts';
import { type DevService, startDevService } from '../../../dev-service/index.ts';
import { createGetUpdaterUrl } from './createGetUpdaterUrl.ts';
import { createPrimaryUpgradeContextResolver } from './createPrimaryUpgradeContextResolver.ts';
import { getPackageArch, getUpdateChannel } from './feedNames.ts';
import { beginStart, confirmStart, findInstalledUpdates } from './installedVersions.ts';
import { UpdateFeedClient } from './UpdateFeedClient.ts';
import { UpdateInstaller } from './UpdateInstaller.ts';
import { UpdaterHelper, type UpdaterHelperOptions } from './UpdaterHelper.ts';
import { UpdateServiceModule } from './UpdateServiceModule.ts';
import { toTrackerEvent } from './updateReport.ts';
import { toUpdaterError } from './updaterError.ts';

/**
 * Holds the package and the versions folders of the tests, so that afterAll can remove them
 * together.
 */
const folder = mkdtempSync(join(tmpdir(), 'updater-'));
const packageFile = join(folder, 'package.tar.gz');
const appVersion = '1.0.0';
let feed: DevService;
/** Leads away from TLS on the way to a feed. */
let redirecting: TestServer;

beforeAll(async () => {
  feed = await startDevService();
  redirecting = await startTestServer(() => ({
    status: 302,
    headers: { location: 'http://updates.example/latest.json' },
  }));
  mkdirSync(join(folder, 'build/main'), { recursive: true });
  writeFileSync(join(folder, 'build/main/index.js'), 'start();');
  // With -C the archive holds the relative path `build/main/index.js`, without the temporary
  // folder in front, so that unpack can find the entry script in its staging folder.
  execFileSync('tar', ['-czf', packageFile, '-C', folder, 'build']);
});
afterAll(async () => {
  await Promise.all([feed.stop(), redirecting.stop()]);
  rmSync(folder, { recursive: true });
});

function createUpdater(options: Partial<UpdaterHelperOptions> = {}) {
  // A folder of its own keeps a version installed by one test out of the results of the next.
  const versions = mkdtempSync(join(folder, 'versions-'));
  // quit and relaunch only record their calls, so the test process survives an installation.
  // onQuit keeps the handler, which tests then run themselves.
  const app = {
    version: appVersion,
    quit: vi.fn(),
    relaunch: vi.fn(),
    onQuit: vi.fn(),
  };
  const service = new UpdateServiceModule(
    new UpdateFeedClient(
      app,
      new UpdateInstaller(versions, appVersion),
      edition.update?.publicKey ?? '',
    ),
    appVersion,
  );
  // Registers the quit handler that tests later take from `app.onQuit.mock.calls`.
  service.init();
  const events: ReturnType<typeof toTrackerEvent>[1][] = [];
  const updater = new UpdaterHelper({
    service,
    appVersion,
    getUpdaterUrl: createGetUpdaterUrl({ coreApiUrl: feed.url, clientId: 'test', appVersion }),
    trace: undefined,
    // Only the second element of the tracker event is kept, the one with the fields such as c4 and
    // c8.
    report: (report) => events.push(toTrackerEvent(report, { appVersion, platform: 'linux' })[1]),
    window: { show: vi.fn(), close: vi.fn(), onClosed: vi.fn() },
    showErrorBox: vi.fn(),
    confirmQuit: async () => true,
    ...options,
  });
  new BridgeModule(BridgeChannel).registerFragment(updater.fragment);
  return {
    app,
    service,
    updater,
    events,
    versions,
    // Looks at the folder anew on each call, because tests change it in between.
    installed: () => findInstalledUpdates(versions, appVersion),
  };
}

it('downloads in the background once, and installs on quit', async () => {
  feed.control.publishUpdate({ version: '1.1.0', packageFile });
  const { app, service, updater, events, installed, versions } = createUpdater();
  const downloaded = vi.fn();
  service.on('UpdateDownloaded', downloaded);
  await updater.updateInBackground('startup');
  // This check finds 1.1.0 already downloaded, so the state goes straight to Downloaded and
  // updateInBackground starts no download.
  await updater.updateInBackground('interval');

  // Once for the download and once for the second check, which recognises the version. The single
  // success event below shows that only one download ran.
  expect(downloaded).toHaveBeenCalledTimes(2);
  const common = { c1: appVersion, c2: '1.1.0', c3: 'linux' };
  expect(events).toEqual([
    { ...common, c4: 'available', c8: 'startup' },
    { ...common, c4: 'success', c9: expect.any(String), c10: expect.any(String) },
    { ...common, c4: 'available', c8: 'interval' },
  ]);
  // The version is unpacked by now but not activated, so it doesn't count as installed.
  expect(installed()).toEqual([]);
  // Runs the quit handler, which activates 1.1.0.
  await app.onQuit.mock.calls[0]?.[0]();
  expect(installed()).toEqual([join(versions, '1.1.0')]);
  // The version before stays, in case the update can't load.
  for (const version of ['1.0.5', '1.2.0', '0.9.0']) {
    cpSync(join(versions, '1.1.0'), join(versions, version), { recursive: true });
  }
  // 1.0.5 lies between the running 1.0.0 and the activated 1.1.0 and stays as a fallback. 1.2.0 is
  // newer than the activated version and 0.9.0 older than the running one, so both are left out.
  const both = ['1.1.0', '1.0.5'].map((version) => join(versions, version));
  expect(installed()).toEqual(both);

  const update = join(versions, '1.1.0');
  // This process goes on running, so the start counts as under way and the update stays listed.
  beginStart(update);
  expect(installed(), 'while it starts').toEqual(both);
  // Begins a start in a child process that then ends by itself or by the given code. spawnSync
  // waits for it, so the process is gone when installed() looks.
  const start = (ending = '') =>
    spawnSync(process.execPath, [
      '--input-type=module',
      '--eval',
      `import { beginStart } from '${import.meta.dirname}/installedVersions.ts';
      beginStart('${update}');
      ${ending}`,
    ]);
  // The child exits normally without confirmStart, which is enough to drop the update and leave
  // 1.0.5.
  start();
  expect(installed(), 'after a start without a window').toEqual(both.slice(1));
  confirmStart(update);
  // A kill can come from a logout, so the first one is forgiven. A second one without a
  // confirmStart between them drops the update.
  start("process.kill(process.pid, 'SIGKILL');");
  expect(installed(), 'after a logout during the start').toEqual(both);
  start("process.kill(process.pid, 'SIGKILL');");
  expect(installed(), 'after a second one').toEqual(both.slice(1));
  confirmStart(update);
  expect(installed()).toEqual(both);
  // Even a confirmed update is passed over when its entry script is empty.
  writeFileSync(join(update, 'build/main/index.js'), '');
  expect(installed(), 'after a power cut').toEqual(both.slice(1));
});

it('skips checks during a download, and can check again after a cancel', async () => {
  // At ten bytes per second the download lasts long enough to be cancelled.
  feed.control.publishUpdate({ version: '1.1.0', packageFile, bytesPerSecond: 10 });
  const { service, updater, events } = createUpdater();
  await updater.checkForUpdate('first');
  // Not awaited, so that the next check falls into the running download.
  const download = updater.downloadUpdate();
  await updater.checkForUpdate('skipped');
  // cancelDownloading acts only in this state, which the first progress event sets.
  await expect.poll(() => service.updateState).toBe('Downloading');
  service.cancelDownloading();
  // Until downloadUpdate has settled and cleared its controller, the check named `again` would be
  // skipped as well.
  await download;
  expect(service.updateState).toBe('Idle');
  await updater.checkForUpdate('again');
  // The service answers a skipped check with an empty Ok, for which no event is reported.
  expect(events.map(({ c8 }) => c8)).toEqual(['first', 'again']);
});

it('keeps an update ready when a later check fails', async () => {
  feed.control.publishUpdate({ version: '1.1.0', packageFile });
  const getUpdaterUrl = vi.fn(
    createGetUpdaterUrl({ coreApiUrl: feed.url, clientId: 'test', appVersion }),
  );
  const { app, service, updater } = createUpdater({ getUpdaterUrl });
  await updater.updateInBackground('startup');
  // From here on the source names a path without a feed, so the next check gets its URL but fails
  // at the feed.
  getUpdaterUrl.mockResolvedValue(ok(`${feed.url}/nowhere`));
  await updater.updateInBackground('interval');
  // The failed event has set Idle in between, and checkForUpdate has put Downloaded back.
  expect(service.updateState).toBe('Downloaded');
  await service.forceQuitAndInstall();
  // relaunch follows only a successful activation, so the package of the first round must still be
  // in place.
  expect(app.relaunch).toHaveBeenCalled();
});

it('never installs a damaged package or an older version', async () => {
  const { app, service, updater, events, installed } = createUpdater();
  for (const release of [{ version: '1.1.0', damage: 'tampered' }, { version: '0.9.0' }] as const) {
    feed.control.publishUpdate({ ...release, packageFile });
    await updater.updateInBackground('interval');
    // Neither round ends in Downloaded, so this call only logs a warning.
    await service.forceQuitAndInstall();
  }
  // The event left out is the `available` of the tampered 1.1.0: its manifest passes the signature
  // check, and the damage shows only in the download. 0.9.0 is older than 1.0.0 and isn't offered.
  expect(events.slice(1)).toMatchObject([
    { c4: 'failed', c5: 'download', c7: 'ERR_CHECKSUM_MISMATCH' },
    { c4: 'not_available' },
  ]);
  // A failed download leaves no downloaded version, so the quit handler has nothing to activate.
  await app.onQuit.mock.calls[0]?.[0]();
  expect(installed()).toEqual([]);
  expect(app.quit).not.toHaveBeenCalled();
});

// Each row holds the stage, the code and a source. The source is a function because the table is
// built before beforeAll has started the servers.
it.each([
  ['update_source', 'http:503', () => err({ code: 'X', reason: '', telemetryCode: 'http:503' })],
  ['update_feed', 'http:404', () => ok(`${feed.url}/nowhere`)],
  ['update_feed', 'ERR_UPDATER_INSECURE_FEED', () => ok('http://updates.example')],
  ['update_feed', 'ERR_UPDATER_INSECURE_FEED', () => ok(redirecting.url)],
  [
    'update_feed',
    'ERR_UPDATER_INVALID_SIGNATURE',
    () => {
      feed.control.publishUpdate({ version: '1.1.0', packageFile, damage: 'unsigned' });
      return createGetUpdaterUrl({ coreApiUrl: feed.url, clientId: 'test', appVersion })();
    },
  ],
])('reports only the newer of two checks, failed at %s with %s', async (stage, code, source) => {
  const { service, updater, events } = createUpdater({ getUpdaterUrl: async () => source() });
  // The second call raises the generation while the first still waits for its URL, so the first
  // ends without a report and one event remains.
  await Promise.all([updater.checkForUpdateManual(), updater.checkForUpdateManual()]);
  expect(events).toEqual([
    { c1: appVersion, c3: 'linux', c4: 'failed', c5: stage, c7: code, c8: 'manual' },
  ]);
  expect(service.updateState).toBe('Idle');
});

it('does not check when its window fails to open', async () => {
  const showErrorBox = vi.fn();
  const window = {
    show: () => Promise.reject(new Error('no page')),
    close: vi.fn(),
    onClosed: vi.fn(),
  };
  const { updater, events } = createUpdater({ window, showErrorBox });
  expect((await updater.checkForUpdateManual()).value).toMatchObject({
    code: 'UPDATER_WINDOW_INITIALIZATION_FAILED',
  });
  expect(showErrorBox).toHaveBeenCalledWith('Module initialization failed', 'no page');
  // The window's failure is returned before the feed's URL is asked for, so there is no check to
  // report.
  expect(events).toEqual([]);
});

it('derives channels, package architectures and error codes', () => {
  // A version without a usable prerelease tag, such as 1.0.0 or `1.0.0-`, falls back to `latest`.
  expect(['1.0.0', '1.0.0-rc.2', '1.0.0-'].map(getUpdateChannel)).toEqual([
    'latest',
    'rc',
    'latest',
  ]);
  // An arm64 system gets the x64 package on win32, unlike on darwin.
  expect(['x86', 'amd64', 'arm64'].map((arch) => getPackageArch('win32', arch))).toEqual([
    'ia32',
    'x64',
    'x64',
  ]);
  expect(getPackageArch('darwin', 'arm64')).toBe('arm64');
  // An error's own code wins over one found in its message, so OWN is expected and not ERR_FAILED.
  const withCode = Object.assign(new Error('net::ERR_FAILED'), { code: 'OWN' });
  // The code says nothing here, so the errno has to identify the exceeded quota, which counts as a
  // full disk.
  const quotaExceeded = Object.assign(new Error('write'), { code: 'UNKNOWN', errno: -122 });
  expect(
    [new Error('net::ERR_NAME_2 x'), withCode, quotaExceeded, 'text'].map(
      (error) => toUpdaterError(error).code,
    ),
  ).toEqual(['ERR_NAME_2', 'OWN', 'ENOSPC', 'UNKNOWN']);
});

it('prefers the primary account for upgrades, also when it can no longer be read', async () => {
  const getPersistedPrimaryEmail = vi
    .fn()
    .mockReturnValueOnce(ok('idle'))
    .mockReturnValueOnce(ok('own'))
    .mockReturnValue(err({ code: 'X', reason: '' }));
  // `idle` is missing on purpose: it is a listed account whose config isn't ready.
  const servers: Record<string, string> = { plain: '', own: 'https://own.example' };
  const resolve = createPrimaryUpgradeContextResolver({
    getPersistedPrimaryEmail,
    listAccountEmails: async () => ['idle', 'plain', 'own'],
    getReadyCustomConfig: async (email) =>
      email in servers ? { customConfig: { upgradeServer: servers[email] ?? '' } } : undefined,
  });
  const own = { email: 'own', upgradeServer: servers.own };
  // The first call can't use `idle` and moves on to `plain`. The second finds `own` as primary,
  // and the third keeps `own` although the primary can no longer be read.
  expect([await resolve(), await resolve(), await resolve()]).toEqual([
    { email: 'plain' },
    own,
    own,
  ]);
});
