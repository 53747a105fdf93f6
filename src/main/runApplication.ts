import { join } from 'node:path';
import { type EitherResult, isDiskFull } from 'corvane-err-utils';
import { customConfiguration } from '#common/customConfig/index.ts';
import { corvanedesktopresProtocol } from '#common/customProtocol/index.ts';
import packageJson from '../../package.json' with { type: 'json' };
import { beforeStartup } from './beforeStartup/index.ts';
import { findPaths, refuseStart, startBrowser } from './host/index.ts';
import { getLogger } from './monitor/logger.ts';
import {
  findUserDataMigration,
  openUserDataLocation,
  openUserDataRoot,
} from './service/userData/index.ts';
import { confirmStart } from './updater/installedVersions.ts';
import { configureDesktopDevRuntime } from './utils/devRuntime.ts';
import { isInDevEnv } from './utils/environment.ts';
import { messageOf } from './utils/exceptions.ts';
import { ensureDir } from './utils/fileOperations/index.ts';
import { homePageSize } from './window/homePageSize.ts';

const applicationPath = join(import.meta.dirname, '../..');
const application = {
  applicationPath,
  applicationId: customConfiguration.profileName,
  applicationName: 'CorVane',
  version: packageJson.version,
  iconPaths: [32, 128].map((size) =>
    join(applicationPath, `resources/common/CorvaneAppIcon${size}px.png`),
  ),
  schemes: [customConfiguration.scheme],
  pageScheme: corvanedesktopresProtocol,
};

/** Settles the data directory, starts the host and then the application. */
export async function runApplication(): Promise<void> {
  beforeStartup();
  const paths = findPaths({ ...application, environment: process.env });

  const dev = isInDevEnv
    ? unwrap(
        await configureDesktopDevRuntime({
          workspaceRoot: applicationPath,
          appDataPath: paths.appData,
          env: process.env,
          ensureDirectory: ensureDir,
        }),
      )
    : undefined;

  // Nothing of a user's data is opened before its place is certain.
  const userDataLocation = await openUserDataLocation(dev?.userDataPath ?? paths.userData);
  const userDataPath = unwrap(await openUserDataRoot(userDataLocation));

  const hostOptions = {
    ...application,
    userDataPath,
    firstWindowSize: homePageSize,
    browserSwitches: dev?.debuggingPort
      ? [`--remote-debugging-port=${dev.debuggingPort}`]
      : process.argv.filter((argument) => argument.startsWith('--remote-debugging-port=')),
  };
  const devServerOrigin = dev && `http://127.0.0.1:${dev.config.rendererPort}`;

  // A start may end here because another one is running, data has to move, or the desktop lacks
  // something. It would in an older version, too.
  const confirm = () => confirmStart(applicationPath);
  process.on('exit', confirm);
  function refuse(error: unknown): Promise<never> {
    if (isDiskFull(error)) confirm();
    return refuseStart(explain(messageOf(error)), hostOptions, error);
  }

  // Data moves while nothing uses it: this process does nothing else, and ends.
  const migration = await findUserDataMigration(process.argv, userDataPath);
  if (migration) {
    const { runUserDataMigration } = await import('./service/userData/migration/index.ts');
    const location = userDataLocation;
    const options = { migration, location, hostOptions, devServerOrigin };
    await runUserDataMigration(options).catch(refuse);
  }

  // The browser needs the longest, so the rest of the program loads meanwhile.
  const browser = await startBrowser(hostOptions)
    .finally(() => process.off('exit', confirm))
    .catch(refuse);
  // Whoever quits before there is a window, or logs out, says nothing against this version.
  let hasFailed = false;
  process.on('exit', (code) => {
    if (code === 0 && !hasFailed) confirm();
  });
  const [host, { appStartup }] = await Promise.all([
    // A logout can take the display first.
    browser.connect(confirm),
    import('./appStartup/index.ts'),
  ]);
  const noteFailure = () => {
    // A desktop that logs out ends the browser and its pages at the same moment.
    hasFailed ||= !host.app.isQuitting;
  };
  host.onBrowserCrashed(noteFailure);
  host.onWindowCreated((window) => {
    window.on('readyToShow', confirm);
    window.on('crashed', noteFailure);
    window.on('scriptMissing', noteFailure);
  });
  await appStartup({ host, userDataLocation, devServerOrigin }).catch((error) => {
    if (host.app.isQuitting) return;
    // Without a window nobody could end this process, and later starts would only hand over to it.
    getLogger('main.index').error('the start failed', error);
    return refuse(error);
  });
}

/** A start that can't go on says why, in one line. */
function unwrap<T>(result: EitherResult<T>): T {
  if (result.isOk()) return result.value;
  const { code, reason } = result.value;
  process.stderr.write(`${explain(`${reason} (${code})`)}\n`);
  process.exit(1);
}

const explain = (reason: string) => `CorVane can't start: ${reason}`;
