import type { Table } from '../database/alignTables.ts';
import { resourceContentManifestTable } from './ManifestRepository.ts';
import {
  hasAttachCondition,
  noAttachCondition,
  storageMailColumns,
  storageMailSchemaName,
} from './storageMail.ts';

const id = 'varchar PRIMARY KEY NOT NULL';
const text = 'varchar NOT NULL';
const flag = 'boolean NOT NULL';

const createIndex = (name: string, table: string, columns: string[], condition?: string) =>
  `CREATE INDEX "${name}" ON "${table}" (${columns.map((column) => `"${column}"`).join(', ')})` +
  (condition ? ` WHERE ${condition}` : '');

/** Covers the filters too, so that skipping to an offset never has to read a row. */
const windowColumns = ['folderId', 'date', 'itemId', 'read', 'flag'];
const storageMail = storageMailSchemaName;

const storageMailSchema: Table = {
  name: storageMail,
  columns: storageMailColumns,
  indexes: [
    createIndex('StorageMailBySession', storageMail, ['sessionId']),
    createIndex('StorageMailByDate', storageMail, [...windowColumns, 'sessionId']),
    createIndex('StorageMailWithAttach', storageMail, windowColumns, hasAttachCondition),
    createIndex('StorageMailWithoutAttach', storageMail, windowColumns, noAttachCondition),
  ],
};

const mailFolderHistorySchema: Table = {
  name: 'MailFolderHistory',
  columns: { folderId: id, oldestItemId: 'varchar', hasMore: flag, oldestDate: 'integer' },
};

/** Lives beside the mail, so that a batch and the key after it commit together. */
const mailFolderSyncKeySchema: Table = {
  name: 'MailFolderSyncKey',
  columns: { folderId: id, syncKey: text },
};

/** What the user marked while the service was out of reach. */
const unsentReadMarkSchema: Table = {
  name: 'UnsentReadMark',
  columns: { itemId: id, read: flag },
};

const unsentSessionMarkSchema: Table = {
  name: 'UnsentSessionMark',
  columns: { sessionId: id, read: flag, newestDate: 'integer NOT NULL' },
};

/** What the last deleted ids belonged to: a mail gets a new one with every move. */
const removedMailSchema: Table = {
  name: 'RemovedMail',
  columns: { itemId: id, sessionId: text, stableId: text },
};

const resourceContentManifestSchema: Table = {
  name: resourceContentManifestTable,
  columns: {
    referenceId: id,
    sourceFingerprint: text,
    contentHash: text,
    byteSize: 'integer NOT NULL',
    contentFormat: text,
  },
  indexes: [createIndex('ResourceContentByHash', resourceContentManifestTable, ['contentHash'])],
};

/** The tables of mail.db. Indexes that are not declared here are dropped at the next start. */
export const mailTables = [
  storageMailSchema,
  mailFolderHistorySchema,
  mailFolderSyncKeySchema,
  unsentReadMarkSchema,
  unsentSessionMarkSchema,
  removedMailSchema,
  resourceContentManifestSchema,
];
