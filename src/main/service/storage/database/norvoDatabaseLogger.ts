import type { Logger as DatabaseLogger } from 'typeorm';
import { getLogger } from '../../../monitor/logger.ts';

const logger = getLogger('main.service.database');

/** Logs what the object mapping does; never with parameters, which may hold anything. */
export class NorvoDatabaseLogger implements DatabaseLogger {
  logQuery(): void {
    // Successful statements would drown everything else in the log.
  }

  logQueryError(error: string | Error, query: string): void {
    logger.error(`query failed: ${query}`);
    logger.error('error:', error);
  }

  logQuerySlow(time: number, query: string): void {
    logger.debug(`query is slow: ${query}`);
    logger.debug(`execution time: ${time}`);
  }

  logSchemaBuild(message: string): void {
    logger.debug(message);
  }

  logMigration(message: string): void {
    logger.debug(message);
  }

  log(): void {
    // What else the mapping has to say repeats the lines above.
  }
}
