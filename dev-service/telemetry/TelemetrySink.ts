/*
 * Stores clients' events and traces as JSON in one table and reads them back by kind, in order of
 * arrival. Both kinds share the ids' uniqueness and the limit on records, so many events can push
 * out old traces.
 */
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import { decodeBatch } from 'corvane-orvik';

export type TelemetryRecord = Record<string, unknown>;

const recordLimit = 10_000;

/** What clients report about themselves. */
export class TelemetrySink {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
    database.exec(`
      CREATE TABLE IF NOT EXISTS telemetry (
        number INTEGER PRIMARY KEY,
        id TEXT NOT NULL UNIQUE,
        kind TEXT NOT NULL,
        record TEXT NOT NULL
      )`);
  }

  get events(): TelemetryRecord[] {
    return this.#read('event');
  }

  get traces(): TelemetryRecord[] {
    return this.#read('trace');
  }

  addEvents(batch: string): void {
    // The batch arrives URI-encoded, and that layer must come off before decoding. Events get
    // random ids, so a batch sent twice is stored twice, unlike traces.
    for (const event of decodeBatch(decodeURIComponent(batch)))
      this.#add('event', randomUUID(), event);
  }

  /** A client that got no response sends its records again, with the same ids. */
  addTraces(records: readonly (TelemetryRecord & { log_id: string })[]): void {
    for (const record of records) this.#add('trace', record.log_id, record);
  }

  #add(kind: string, id: string, record: TelemetryRecord): void {
    const { lastInsertRowid } = this.#database
      .prepare('INSERT OR IGNORE INTO telemetry (id, kind, record) VALUES (?, ?, ?)')
      .run(id, kind, JSON.stringify(record));
    // Numbers rise with each insertion, so storing number 10,001 removes number 1 and keeps the
    // newest 10,000.
    this.#database
      .prepare('DELETE FROM telemetry WHERE number <= ?')
      .run(Number(lastInsertRowid) - recordLimit);
  }

  #read(kind: string): TelemetryRecord[] {
    return this.#database
      .prepare<[string], string>('SELECT record FROM telemetry WHERE kind = ? ORDER BY number')
      .pluck()
      .all(kind)
      .map((record) => JSON.parse(record));
  }
}
