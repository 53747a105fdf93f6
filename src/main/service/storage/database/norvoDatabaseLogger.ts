import { getLogger } from '../../../monitor/logger.ts';

const logger = getLogger('main.service.database');

/** Logs what happens to databases; never with parameters, which may hold anything. */
export class NorvoDatabaseLogger {
  logQueryError(error: unknown, query: string): void {
    logger.error(`query failed: ${query}`);
    logger.error('error:', error);
  }

  logSchemaBuild(message: string): void {
    logger.debug(message);
  }
}
