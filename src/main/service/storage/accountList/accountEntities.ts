/*
 * Maps the plain account types to their TypeORM tables, so the types themselves carry no
 * decorators.
 */
import { EntitySchema } from 'typeorm';
import { ACCOUNT_TYPE, type Account, type PendingAccountCleanup } from './account.ts';

/**
 * New accounts are added without a status, and without retainedOnly unless the login is new; the
 * defaults here fill those in.
 */
export const accountSchema = new EntitySchema<Account>({
  name: 'Account',
  tableName: 'Account',
  columns: {
    id: { type: 'int', primary: true, generated: true },
    name: { type: 'varchar' },
    email: { type: 'varchar', default: '' },
    type: { type: 'varchar', default: ACCOUNT_TYPE.PST },
    status: { type: 'varchar', default: 'initialized' },
    connectionConfig: { type: 'varchar' },
    relativeDataPath: { type: 'varchar' },
    retainedOnly: { type: 'boolean', default: false },
    createdAt: { type: 'int', default: () => 'CURRENT_TIMESTAMP' },
  },
});

/**
 * No relation to Account: the note is written while the account exists and has to outlast its row.
 */
export const pendingAccountCleanupSchema = new EntitySchema<PendingAccountCleanup>({
  name: 'PendingAccountCleanup',
  tableName: 'PendingAccountCleanup',
  columns: {
    cleanupId: { type: 'integer', primary: true, generated: true },
    accountEmail: { type: 'varchar' },
    relativeDataPath: { type: 'varchar' },
  },
});
