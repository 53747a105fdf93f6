import { mkdirSync, rmSync } from 'node:fs';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import { outboxTables } from '../compose/Outbox.ts';
import { mailboxTables } from '../mailbox/openMailbox.ts';
import { accountTables } from './AccountStore.ts';
import { tokenTables } from './TokenStore.ts';

/** Raise it with every change of a table: older state makes way for a new sample mailbox. */
const stateVersion = 13;

/** Opens the service's state, and tells whether it is new and wants its sample data. */
export function openState(directory: string): { database: Database.Database; isNew: boolean } {
  mkdirSync(directory, { recursive: true });
  const file = join(directory, 'service.db');
  const kept = open(file);
  if (kept.pragma('user_version', { simple: true }) === stateVersion) {
    return { database: kept, isNew: false };
  }
  const hasMail = kept.pragma('user_version', { simple: true }) !== 0;
  kept.close();
  if (hasMail) console.error('The sample mailbox begins anew: its tables have changed.');
  for (const suffix of ['', '-wal', '-shm']) rmSync(file + suffix, { force: true });

  const database = open(file);
  database.exec(accountTables + tokenTables + mailboxTables + outboxTables);
  return { database, isNew: true };
}

/** Marks new state as whole; without the mark the next start begins again. */
export function sealState(database: Database.Database): void {
  database.pragma(`user_version = ${stateVersion}`);
}

function open(file: string): Database.Database {
  const database = new Database(file);
  // First, because the change to WAL would wait for the disk.
  database.pragma('synchronous = OFF');
  database.pragma('journal_mode = WAL');
  return database;
}
