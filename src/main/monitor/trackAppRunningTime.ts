import { getAppRunningTime } from '../beforeStartup/index.ts';
import type { HostApp } from '../host/index.ts';
import { getLogger } from './logger.ts';

const logger = getLogger('monitor.app');

/** Tells how long the application ran, in milliseconds, when it quits. */
export function trackAppRunningTime(
  app: Pick<HostApp, 'onQuit'>,
  report: (duration: string) => void,
): void {
  app.onQuit(() => {
    const duration = String(getAppRunningTime());
    report(duration);
    logger.info(`app on quit. time consume: ${duration}`);
  });
}
