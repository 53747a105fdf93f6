/*
 * Sets up the shared database when the module loads and wraps each of its operations so that a
 * failure is logged and still reaches the caller.
 */
import { Deferred } from '../deferred/Deferred.ts';
import { LogCollector } from '../log/LogCollector.ts';
import { database, isIndexedDbSupported } from './database.ts';

export const DEPARTMENT_TABLE_NAME = 'webmail_departments';
export const DB_VERSION = 2;

// Has to run before any operation, as they read these settings when they are called.
database.initParam([DEPARTMENT_TABLE_NAME], DB_VERSION);

function withLog<Args extends unknown[], Result>(
  label: string,
  operation: (...args: Args) => Deferred<Result>,
) {
  return (...args: Args): Deferred<Result> => {
    // A browser without IndexedDB gives a rejection without a reason and no log entry.
    if (!isIndexedDbSupported()) return Deferred.createRejectedDeferred();
    const outcome = operation(...args);
    outcome.otherwise((error) => {
      const text = error instanceof Error ? error.message : String(error);
      LogCollector.pushLog({ text, key: `[INDEXEDDB][${label}]`, level: 'error' });
    });
    // Returns the operation's own deferred, so the caller sees the same result or error.
    return outcome;
  };
}

/** The cache of the organisation's departments. Logs what fails. */
export const departmentStore = {
  getItem: withLog('GET_DATA_FAIL', database.getItem),
  setItem: withLog('SET_DATA_FAIL', database.setItem),
  removeItem: withLog('REMOVE_DATA_FAIL', database.removeItem),
  getAll: withLog('GET_ALL_DATA_FAIL', database.getAll),
};
