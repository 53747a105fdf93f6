import type BetterSqlite3 from 'better-sqlite3';
import { searchTokenizer } from '../schema/searchTokenizer.ts';

export const searchColumns = [
  'subject',
  'sender',
  'recipients',
  'body',
  'attachmentNames',
] as const;

const indexedMailColumns = [
  ...['subject', 'summary', 'from', 'to', 'cc', 'bcc', 'date', 'attachList', 'bigAttachList'],
  ...['bodyHTML', 'bodyPlain', 'extendHeaders', 'extData', 'confidentialityForSave'],
].map((column) => `"${column}"`);

const enqueue = (row: 'new' | 'old') =>
  `INSERT INTO MailSearchQueue VALUES (${row}.date, ${row}.itemId) ON CONFLICT DO NOTHING;`;

/**
 * The full-text index over `StorageMail`. Triggers queue every mail whose text changed in the same
 * transaction as the change, so the index catches up even after a crash.
 */
export function createSearchTables(connection: BetterSqlite3.Database): void {
  const isOutdated = dropOutdatedIndex(connection);
  connection.exec(`
    CREATE TABLE IF NOT EXISTS MailSearchQueue (
      date INTEGER NOT NULL, itemId TEXT NOT NULL, PRIMARY KEY (date, itemId)
    ) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS MailSearchDocument (
      documentId INTEGER PRIMARY KEY, itemId TEXT NOT NULL UNIQUE
    );
    CREATE VIRTUAL TABLE IF NOT EXISTS MailSearchText USING fts5(
      ${searchColumns.join(', ')},
      content = '', contentless_delete = 1, tokenize = "${searchTokenizer}"
    );

    CREATE TRIGGER IF NOT EXISTS MailSearchOnInsert AFTER INSERT ON StorageMail
    BEGIN ${enqueue('new')} END;

    CREATE TRIGGER IF NOT EXISTS MailSearchOnUpdate
    AFTER UPDATE OF ${indexedMailColumns.join(', ')} ON StorageMail
    BEGIN ${enqueue('new')} END;

    CREATE TRIGGER IF NOT EXISTS MailSearchOnDelete AFTER DELETE ON StorageMail
    BEGIN
      DELETE FROM MailSearchQueue WHERE date = old.date AND itemId = old.itemId;
      INSERT INTO MailSearchQueue SELECT old.date, itemId FROM MailSearchDocument
        WHERE itemId = old.itemId;
    END;
  `);
  if (isOutdated) {
    connection.exec(`
      INSERT INTO MailSearchQueue SELECT date, itemId FROM StorageMail WHERE true
        ON CONFLICT DO NOTHING;
    `);
  }
  // FTS5's own merges take up to half a second in one commit, so the indexer merges in small steps.
  // It merges 16 segments at a time instead of four, and so writes the same text less often.
  const settings = { automerge: 0, deletemerge: 0, crisismerge: 200, usermerge: 16 };
  const stored = connection.prepare('SELECT v FROM MailSearchText_config WHERE k = ?').pluck();
  for (const [name, value] of Object.entries(settings)) {
    if (stored.get(name) === value) continue;
    connection.exec(
      `INSERT INTO MailSearchText (MailSearchText, rank) VALUES ('${name}', ${value})`,
    );
  }
}

/** An index that splits words in another way is built anew. Returns whether there was one. */
function dropOutdatedIndex(connection: BetterSqlite3.Database): boolean {
  const definition = connection
    .prepare<[], string>("SELECT sql FROM sqlite_master WHERE name = 'MailSearchText'")
    .pluck()
    .get();
  if (!definition || definition.includes(searchTokenizer)) return false;
  connection.exec('DROP TABLE MailSearchText; DELETE FROM MailSearchDocument;');
  return true;
}
