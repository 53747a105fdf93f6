import type BetterSqlite3 from 'better-sqlite3';
import { type MailPosition, searchColumns } from '../storage/mailDb/index.ts';

export type SearchColumn = (typeof searchColumns)[number];
export type SearchDocument = Record<SearchColumn, string>;

const latestDate = 8e12;
const idsPerMillisecond = 1024;

/**
 * Document ids rise as dates fall. The index returns matches in id order, so a search can stop
 * after its first page instead of sorting all matches by date.
 */
export function firstDocumentIdAt(date: number): number {
  return (latestDate - Math.min(Math.max(date, 0), latestDate)) * idsPerMillisecond;
}

/** Document ids from the first up to, but without, the last. */
export interface DocumentRange {
  fromId: number;
  endId: number;
  limit: number;
}

/** Takes an expression and the values of a `DocumentRange`, in its order. */
export const findMatchesSql = `SELECT rowid FROM MailSearchText
  WHERE MailSearchText MATCH ? AND rowid >= ? AND rowid < ? ORDER BY rowid LIMIT ?`;

/** The statements on the full-text tables. They are synchronous and throw. */
export class SearchIndex {
  readonly #statements;

  constructor(connection: BetterSqlite3.Database) {
    const rows = <Row>(sql: string) => connection.prepare<unknown[], Row>(sql);
    const values = <Value>(sql: string) => rows<Value>(sql).pluck();
    this.#statements = {
      queued: rows<MailPosition>('SELECT * FROM MailSearchQueue ORDER BY date DESC LIMIT ?'),
      merge: rows("INSERT INTO MailSearchText (MailSearchText, rank) VALUES ('merge', 8)"),
      totalChanges: values<number>('SELECT total_changes()'),
      dequeue: rows('DELETE FROM MailSearchQueue WHERE date = ? AND itemId = ?'),
      removeDocument: values<number>(
        'DELETE FROM MailSearchDocument WHERE itemId = ? RETURNING documentId',
      ),
      removeText: rows('DELETE FROM MailSearchText WHERE rowid = ?'),
      lastId: values<number | null>(
        'SELECT max(documentId) FROM MailSearchDocument WHERE documentId >= ? AND documentId < ?',
      ),
      addDocument: rows('INSERT INTO MailSearchDocument VALUES (?, ?)'),
      addText: rows(
        `INSERT INTO MailSearchText (rowid, ${searchColumns.join(', ')}) VALUES (?${', ?'.repeat(searchColumns.length)})`,
      ),
      itemId: values<string>('SELECT itemId FROM MailSearchDocument WHERE documentId = ?'),
      all: values<number>(
        `SELECT documentId FROM MailSearchDocument
          WHERE documentId >= ? AND documentId < ? ORDER BY documentId LIMIT ?`,
      ),
      matching: values<number>(findMatchesSql),
    };
  }

  /** The mails whose text changed since it was indexed, newest first. */
  getQueued(limit: number): MailPosition[] {
    return this.#statements.queued.all(limit);
  }

  /** Replaces what is indexed of a queued mail; without `mail` it is only removed. */
  replace(queued: MailPosition, mail?: { date: number; document: SearchDocument }): void {
    const { dequeue, removeDocument, removeText, addDocument, addText } = this.#statements;
    dequeue.run(queued.date, queued.itemId);
    const oldId = removeDocument.get(queued.itemId);
    // Numbers are bound as floats, which FTS5 does not accept as row ids.
    if (oldId !== undefined) removeText.run(BigInt(oldId));
    if (!mail) return;
    const id = BigInt(this.#findFreeId(mail.date));
    addDocument.run(id, queued.itemId);
    addText.run(id, ...searchColumns.map((column) => mail.document[column]));
  }

  /** Merges a few pages of index segments. Returns false if there was nothing to merge. */
  mergeStep(): boolean {
    const { merge, totalChanges } = this.#statements;
    const before = totalChanges.get() ?? 0;
    merge.run();
    return (totalChanges.get() ?? 0) - before >= 2;
  }

  /** Document ids in ascending order; all of them without an expression. */
  find(expression: string | undefined, { fromId, endId, limit }: DocumentRange): number[] {
    const { all, matching } = this.#statements;
    const range = [BigInt(fromId), BigInt(endId), limit];
    return expression ? matching.all(expression, ...range) : all.all(...range);
  }

  getItemId(documentId: number): string | undefined {
    return this.#statements.itemId.get(BigInt(documentId));
  }

  #findFreeId(date: number): number {
    for (let first = firstDocumentIdAt(date); ; first += idsPerMillisecond) {
      const end = first + idsPerMillisecond;
      const id = (this.#statements.lastId.get(BigInt(first), BigInt(end)) ?? first - 1) + 1;
      if (id < end) return id;
    }
  }
}
