/*
 * Declares the columns of the account list's two tables, from which alignTables creates them or
 * adds those that a stored file lacks.
 */
import type { Table } from '../database/alignTables.ts';
import { ACCOUNT_TYPE } from './account.ts';

/**
 * With AUTOINCREMENT the id of a deleted row is not handed out again, so an old id cannot hit a
 * newer row.
 */
const id = 'integer PRIMARY KEY AUTOINCREMENT NOT NULL';
const text = 'varchar NOT NULL';

const accountSchema: Table = {
  name: 'Account',
  columns: {
    id,
    name: text,
    email: `${text} DEFAULT ('')`,
    type: `${text} DEFAULT ('${ACCOUNT_TYPE.PST}')`,
    status: `${text} DEFAULT ('initialized')`,
    connectionConfig: text,
    relativeDataPath: text,
    retainedOnly: 'boolean NOT NULL DEFAULT (0)',
    createdAt: 'integer NOT NULL DEFAULT (CURRENT_TIMESTAMP)',
  },
};

const pendingAccountCleanupSchema: Table = {
  name: 'PendingAccountCleanup',
  columns: { cleanupId: id, accountEmail: text, relativeDataPath: text },
};

/** The tables of account.db. */
export const accountTables = [accountSchema, pendingAccountCleanupSchema];
