import { copyFileSync, renameSync, rmSync, statSync } from 'node:fs';
import { getLogger } from '../../../monitor/logger.ts';
import { openConnection } from './createDatabaseInstance.ts';
import { copySuffix, journals } from './databaseFiles.ts';

const logger = getLogger('main.service.storage');

/**
 * Renews the copy of a small database that can't be fetched again. Call it after each change, outside
 * of transactions: closing the file that it reads releases SQLite's locks on it.
 */
export function updateCopy(path: string): void {
  try {
    replaceByCopy(path + copySuffix, path);
  } catch (exception) {
    logger.warn(`copying ${path} failed`, exception);
    // An older copy could bring back a login that the user has ended.
    for (const end of ['', '.tmp']) rmSync(path + copySuffix + end, { force: true });
  }
}

/** Whether a file is missing or empty: SQLite would silently begin a new one. */
export function isDatabaseLost(path: string): boolean {
  return !statSync(path, { throwIfNoEntry: false })?.size;
}

/** Replaces a closed database by its copy. Returns whether there is a sound one. */
export function restoreDatabase(path: string): boolean {
  const copy = path + copySuffix;
  try {
    // An empty copy, as a power failure can leave it, would pass for a sound database.
    if (isDatabaseLost(copy) || !isSound(copy)) return false;
    // SQLite would apply what the damaged file has left to the new one.
    for (const journal of journals) rmSync(path + journal, { force: true });
    replaceByCopy(path, copy);
    logger.info(`${path} was damaged and is restored from its copy`);
    return true;
  } catch (exception) {
    logger.error(`restoring ${path} failed`, exception);
    return false;
  }
}

function isSound(path: string): boolean {
  const connection = openConnection(path, { readonly: true });
  try {
    return connection.pragma('quick_check(1)', { simple: true }) === 'ok';
  } finally {
    connection.close();
  }
}

function replaceByCopy(path: string, source: string): void {
  const besides = `${path}.tmp`;
  copyFileSync(source, besides);
  renameSync(besides, path);
}
