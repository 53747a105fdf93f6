import { getLogger } from './logger.ts';

const logger = getLogger('main.index');

/** Keeps the application running when a step fails that nobody waits for, and says so in the log. */
export function logUnhandledRejections(): void {
  process.on('unhandledRejection', (reason) => logger.error('unhandled rejection', reason));
}
