import { isDiskFull } from 'corvane-err-utils';
import { customConfiguration } from '#common/customConfig/index.ts';
import { promptAccountListReadError } from '../auth/accountListReadError.ts';
import { getLogger, startLogging } from '../monitor/logger.ts';
import { logUncaughtErrors, surviveExceptions } from '../monitor/logUncaughtErrors.ts';
import { monitorAllWindows } from '../monitor/monitorWindow.ts';
import { startUnhandleExceptionMonitor } from '../monitor/startUnhandleExceptionMonitor.ts';
import { trackAppRunningTime } from '../monitor/trackAppRunningTime.ts';
import { openLocalStores } from '../service/storage/index.ts';
import { getUserRootDataPath } from '../service/userData/index.ts';
import { confirmPrivacyPolicy } from './confirmPrivacyPolicy.ts';
import { createDesktopServices, type StartupOptions } from './createDesktopServices.ts';
import { createTelemetry } from './createTelemetry.ts';
import { createUpdater } from './createUpdater.ts';
import { features } from './features.ts';
import type { Services } from './services.ts';
import { setUpAccounts } from './setUpAccounts.ts';

const logger = getLogger('main.index');

/** Creates every component of the main process, wires them, and shows the first page. */
export async function appStartup(options: Omit<StartupOptions, 'telemetry'>): Promise<void> {
  const { host } = options;
  const { app } = host;
  startLogging(app.paths.logs);
  logUncaughtErrors();
  const telemetry = createTelemetry(app);
  const { trace } = telemetry;
  startUnhandleExceptionMonitor(trace);
  monitorAllWindows({ host, traceApi: trace });
  host.onBrowserCrashed((reason) => {
    logger.error(`the browser is gone: ${reason}`);
    trace?.logCustom({ point: 'BrowserGone', extra: [reason] });
  });
  trackAppRunningTime(app, (duration) =>
    trace?.logCustom({ point: 'AppRunningTime', extra: [duration] }),
  );

  const [opened, desktop] = await Promise.all([
    openLocalStores(getUserRootDataPath()),
    createDesktopServices({ ...options, telemetry }),
  ]);
  if (opened.isErr()) {
    const { code, reason } = opened.value;
    logger.error(`open account list failed. code: ${code}, reason: ${reason}`);
    // It isn't damaged then.
    if (isDiskFull(opened.value)) throw opened.value;
    const parent = await desktop.mainWindow.opened;
    return promptAccountListReadError({ ...desktop, parent, code });
  }

  const stores = opened.value;
  const { start, ...accountServices } = setUpAccounts({ ...desktop, stores });
  const core = { ...desktop, ...accountServices, stores };
  const services: Services = { ...core, updater: createUpdater(core) };
  for (const setUp of features) setUp(services);

  if (!(await confirmPrivacyPolicy(services, customConfiguration.privacyPolicyUrl)))
    return app.quit();
  // The user may already be on the way to another page, and the rest has to start all the same.
  await start().catch((error) => logger.error('opening the first page failed', error));
  surviveExceptions();
  services.events.emit('started');
}
