/*
 * Keeps one row per reference in the manifest table of mail.db, recording which stored content, by
 * hash, the reference points to. The statements are compiled once on the connection of a
 * `MailItemStorage`, and the returned methods only bind values to them. References may share a
 * content hash, so looking up a hash tells whether its content is still in use.
 */
import type { MailItemStorage } from './mailItemStorage.ts';

export const resourceContentManifestTable = 'resource_content_manifest';

export interface ResourceContentManifest {
  referenceId: string;
  sourceFingerprint: string;
  contentHash: string;
  byteSize: number;
  contentFormat: string;
}

export type ManifestRepository = ReturnType<typeof createManifestRepository>;

/** The statements on the manifest of stored files. They throw; run them through `attempt`. */
export function createManifestRepository({ connection, attempt }: MailItemStorage) {
  const table = resourceContentManifestTable;
  // Compiling a statement needs its table, so the tables must have been aligned before this runs.
  const prepare = <Row>(sql: string) => connection.prepare<unknown[], Row>(sql);
  const find = prepare<ResourceContentManifest>(`SELECT * FROM ${table} WHERE referenceId = ?`);
  // Pages by key: the last `referenceId` of one page leads to the next, and rows deleted in
  // between don't shift it as they would an OFFSET.
  const list = prepare<ResourceContentManifest>(
    `SELECT * FROM ${table} WHERE referenceId > ? ORDER BY referenceId LIMIT ?`,
  );
  const findUse = prepare(`SELECT 1 FROM ${table} WHERE contentHash = ? LIMIT 1`);
  // References that begin with a text lie between it and its longest continuation.
  const beginning = 'referenceId >= @start AND referenceId < @start || char(1114111)';
  const findBeginning = prepare(`SELECT 1 FROM ${table} WHERE ${beginning} LIMIT 1`);
  const replaceBeginning = prepare(`UPDATE OR REPLACE ${table}
    SET referenceId = @newStart || substr(referenceId, length(@start) + 1) WHERE ${beginning}`);
  const save = prepare(`INSERT OR REPLACE INTO ${table}
    (referenceId, sourceFingerprint, contentHash, byteSize, contentFormat)
    VALUES (@referenceId, @sourceFingerprint, @contentHash, @byteSize, @contentFormat)`);
  const remove = prepare(`DELETE FROM ${table} WHERE referenceId = ?`);
  const clear = prepare(`DELETE FROM ${table}`);
  return {
    attempt,
    find: (referenceId: string) => find.get(referenceId),
    listAfter: (referenceId: string, limit: number) => list.all(referenceId, limit),
    isReferenced: (contentHash: string) => findUse.get(contentHash) !== undefined,
    hasBeginning: (start: string) => findBeginning.get({ start }) !== undefined,
    /** Replaces the beginning of all references that have it. */
    replaceBeginning: (start: string, newStart: string) =>
      void replaceBeginning.run({ start, newStart }),
    save: (row: ResourceContentManifest) => void save.run(row),
    delete: (referenceId: string) => void remove.run(referenceId),
    clear: () => void clear.run(),
  };
}
