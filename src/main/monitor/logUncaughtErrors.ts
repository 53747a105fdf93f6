import { getLogger } from './logger.ts';

const logger = getLogger('main.index');

/**
 * Logs what nobody caught. A rejection leaves the application running, an exception ends it until
 * `surviveExceptions` is called.
 */
export function logUncaughtErrors(): void {
  process.on('unhandledRejection', (reason) => logger.error('unhandled rejection', reason));
  process.on('uncaughtExceptionMonitor', (error) => logger.error('uncaught exception', error));
}

/**
 * Keeps the application running after an exception that nobody caught: one failed listener must not
 * close the windows that the user writes in. During the start it still ends the process, which could
 * otherwise stay without a window.
 */
export function surviveExceptions(): void {
  process.on('uncaughtException', () => undefined);
}
