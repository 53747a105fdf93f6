/*
 * Keeps uploaded bytes as plain files in a `drive` directory beside the database file, and tracks
 * them in two tables. An upload row holds the announced size, block rows record which byte ranges
 * were written, and the completeness check compares the two. Lookups are bound to one account, and
 * the block methods take the record that a lookup returns, so `find` comes before them.
 */
import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Database } from 'better-sqlite3';

/**
 * Because the key is the upload and the start, a block that is sent again replaces its row instead
 * of counting twice.
 */
export const driveUploadTables = `
  CREATE TABLE driveUploads (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    size INTEGER NOT NULL
  );
  CREATE TABLE driveBlocks (
    uploadId TEXT NOT NULL,
    start INTEGER NOT NULL,
    length INTEGER NOT NULL,
    PRIMARY KEY (uploadId, start)
  );
`;

export interface DriveUpload {
  id: string;
  size: number;
}

/** The contents that one account has uploaded. They can be very large, so they are plain files. */
export class DriveUploads {
  readonly #database: Database;
  readonly #account: number;
  readonly #directory: string;

  constructor(database: Database, account: number) {
    this.#database = database;
    this.#account = account;
    this.#directory = join(dirname(database.name), 'drive');
  }

  /** Without `content`, the bytes follow in blocks. */
  create(size: number, content: Uint8Array | string = ''): string {
    const id = randomUUID();
    mkdirSync(this.#directory, { recursive: true });
    // The file is created even when `content` is empty, because `writeBlock` opens it with `r+`,
    // which fails on a missing file.
    writeFileSync(this.contentPath(id), content);
    this.#database
      .prepare('INSERT INTO driveUploads VALUES (?, ?, ?)')
      .run(id, this.#account, size);
    return id;
  }

  find(id: string): DriveUpload | undefined {
    return this.#database
      .prepare<unknown[], DriveUpload>('SELECT * FROM driveUploads WHERE id = ? AND account = ?')
      .get(id, this.#account);
  }

  async writeBlock({ id }: DriveUpload, start: number, block: Uint8Array): Promise<void> {
    await using file = await open(this.contentPath(id), 'r+');
    // The explicit position lets blocks arrive in any order. The row follows the write, so a write
    // that throws records nothing.
    await file.write(block, 0, block.length, start);
    this.#database
      .prepare('INSERT OR REPLACE INTO driveBlocks VALUES (?, ?, ?)')
      .run(id, start, block.length);
  }

  /** Whether the blocks that have arrived cover the file without gaps or overlaps. */
  isComplete({ id, size }: DriveUpload): boolean {
    const blocks = this.#database
      .prepare<[string], { start: number; length: number }>(
        'SELECT start, length FROM driveBlocks WHERE uploadId = ? ORDER BY start',
      )
      .all(id);
    // `covered` is the end of the gapless run so far. For size 8, blocks 0+4 and 4+4 reach 8 and
    // pass, while a second block at 3 or 5 fails at once.
    let covered = 0;
    for (const { start, length } of blocks) {
      if (start !== covered) return false;
      covered += length;
    }
    return covered === size;
  }

  contentPath(uploadId: string): string {
    return join(this.#directory, uploadId);
  }
}
