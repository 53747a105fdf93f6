import { EntitySchema } from 'typeorm';
import type { UnsentReadMark } from './MailRepository.ts';
import {
  type ResourceContentManifest,
  resourceContentManifestTable,
} from './ManifestRepository.ts';
import {
  hasAttachCondition,
  noAttachCondition,
  type StorageMail,
  storageMailColumns,
  storageMailSchemaName,
} from './storageMail.ts';

/** Covers the filters too, so that skipping to an offset never has to read a row. */
const windowColumns = ['folderId', 'date', 'itemId', 'read', 'flag'];

const storageMailSchema = new EntitySchema<StorageMail>({
  name: storageMailSchemaName,
  tableName: storageMailSchemaName,
  columns: storageMailColumns,
  indices: [
    { name: 'StorageMailBySession', columns: ['sessionId'] },
    { name: 'StorageMailByDate', columns: [...windowColumns, 'sessionId'] },
    { name: 'StorageMailWithAttach', columns: windowColumns, where: hasAttachCondition },
    { name: 'StorageMailWithoutAttach', columns: windowColumns, where: noAttachCondition },
  ],
});

const mailFolderHistorySchema = new EntitySchema({
  name: 'MailFolderHistory',
  tableName: 'MailFolderHistory',
  columns: {
    folderId: { type: 'varchar', primary: true },
    oldestItemId: { type: 'varchar', nullable: true },
    hasMore: { type: 'boolean' },
    oldestDate: { type: 'int', nullable: true },
  },
});

/** Lives beside the mail, so that a batch and the key after it commit together. */
const mailFolderSyncKeySchema = new EntitySchema({
  name: 'MailFolderSyncKey',
  tableName: 'MailFolderSyncKey',
  columns: {
    folderId: { type: 'varchar', primary: true },
    syncKey: { type: 'varchar' },
  },
});

/** What the user marked while the service was out of reach. */
const unsentReadMarkSchema = new EntitySchema<UnsentReadMark>({
  name: 'UnsentReadMark',
  tableName: 'UnsentReadMark',
  columns: {
    itemId: { type: 'varchar', primary: true },
    read: { type: 'boolean' },
  },
});

const resourceContentManifestSchema = new EntitySchema<ResourceContentManifest>({
  name: 'ResourceContentManifest',
  tableName: resourceContentManifestTable,
  columns: {
    referenceId: { type: 'varchar', primary: true },
    sourceFingerprint: { type: 'varchar' },
    contentHash: { type: 'varchar' },
    byteSize: { type: 'int' },
    contentFormat: { type: 'varchar' },
  },
  indices: [{ name: 'ResourceContentByHash', columns: ['contentHash'] }],
});

/** The tables of mail.db. Indexes that are not declared here are dropped at the next start. */
export const mailEntities = [
  storageMailSchema,
  mailFolderHistorySchema,
  mailFolderSyncKeySchema,
  unsentReadMarkSchema,
  resourceContentManifestSchema,
];
