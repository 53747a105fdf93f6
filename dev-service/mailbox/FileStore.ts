import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';

export const fileTables = `
  CREATE TABLE files (
    id INTEGER PRIMARY KEY,
    content BLOB NOT NULL
  );
  CREATE TABLE uploads (
    location TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    fileId INTEGER NOT NULL
  );
`;

/** The contents of attachments and uploads. Mails share them, and nothing is ever thrown away. */
export class FileStore {
  readonly #database: Database;
  readonly #account: number;

  constructor(database: Database, account: number) {
    this.#database = database;
    this.#account = account;
  }

  /** Keeps a content and returns its id. */
  add(content: Uint8Array): number {
    const { lastInsertRowid } = this.#database
      .prepare('INSERT INTO files (content) VALUES (?)')
      .run(content);
    return Number(lastInsertRowid);
  }

  /** The content under an id. */
  read(id: number): Buffer {
    const content = this.#database
      .prepare<[number], Buffer>('SELECT content FROM files WHERE id = ?')
      .pluck()
      .get(id);
    if (!content) throw new Error(`There is no file ${id}.`);
    return content;
  }

  /**
   * Keeps an upload until a mail takes it, and returns the location under which only its account
   * finds it.
   */
  upload(content: Uint8Array): string {
    const location = randomUUID();
    this.#database
      .prepare('INSERT INTO uploads VALUES (?, ?, ?)')
      .run(location, this.#account, this.add(content));
    return location;
  }

  /** The id of the content that the account uploaded to a location. */
  findUpload(location: string): number | undefined {
    return this.#database
      .prepare<unknown[], number>('SELECT fileId FROM uploads WHERE location = ? AND account = ?')
      .pluck()
      .get(location, this.#account);
  }
}
