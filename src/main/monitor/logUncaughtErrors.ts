import { getLogger } from './logger.ts';

const logger = getLogger('main.index');

/**
 * Keeps the application running when a step fails that nobody waits for. An exception still ends
 * it; the log then says why.
 */
export function logUncaughtErrors(): void {
  process.on('unhandledRejection', (reason) => logger.error('unhandled rejection', reason));
  process.on('uncaughtExceptionMonitor', (error) => logger.error('uncaught exception', error));
}
