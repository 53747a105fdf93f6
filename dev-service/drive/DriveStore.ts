import { randomUUID } from 'node:crypto';
import { mkdirSync, writeFileSync } from 'node:fs';
import { open } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { Database } from 'better-sqlite3';

export const driveTables = `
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
  CREATE TABLE driveItems (
    id TEXT PRIMARY KEY,
    account INTEGER NOT NULL,
    storageType TEXT NOT NULL,
    parentId TEXT NOT NULL,
    name TEXT NOT NULL,
    size INTEGER NOT NULL,
    uploadId TEXT,
    linkKey TEXT NOT NULL UNIQUE,
    createdAt INTEGER NOT NULL
  );
`;

export const rootFolderId = '/#user/';

export interface DriveUpload {
  id: string;
  size: number;
}

export interface DriveItem {
  id: string;
  storageType: string;
  parentId: string;
  name: string;
  size: number;
  /** Names the content. A folder has none. */
  uploadId: string | null;
  /** Whoever knows it can download the file without signing in. */
  linkKey: string;
  createdAt: number;
}

/** The drives of one account. Contents are files beside the database, as they can be very large. */
export class DriveStore {
  private readonly database: Database;
  private readonly account: number;
  private readonly directory: string;

  constructor(database: Database, account: number) {
    this.database = database;
    this.account = account;
    this.directory = join(dirname(database.name), 'drive');
  }

  createUpload(size: number): string {
    const id = randomUUID();
    mkdirSync(this.directory, { recursive: true });
    writeFileSync(this.contentPath(id), '');
    this.database.prepare('INSERT INTO driveUploads VALUES (?, ?, ?)').run(id, this.account, size);
    return id;
  }

  findUpload(id: string): DriveUpload | undefined {
    return this.database
      .prepare<unknown[], DriveUpload>('SELECT * FROM driveUploads WHERE id = ? AND account = ?')
      .get(id, this.account);
  }

  async writeBlock({ id }: DriveUpload, start: number, block: Uint8Array): Promise<void> {
    await using file = await open(this.contentPath(id), 'r+');
    await file.write(block, 0, block.length, start);
    this.database
      .prepare('INSERT OR REPLACE INTO driveBlocks VALUES (?, ?, ?)')
      .run(id, start, block.length);
  }

  /** Whether the blocks that have arrived cover the file without gaps or overlaps. */
  isComplete({ id, size }: DriveUpload): boolean {
    const blocks = this.database
      .prepare<[string], { start: number; length: number }>(
        'SELECT start, length FROM driveBlocks WHERE uploadId = ? ORDER BY start',
      )
      .all(id);
    let covered = 0;
    for (const { start, length } of blocks) {
      if (start !== covered) return false;
      covered += length;
    }
    return covered === size;
  }

  add(fields: Omit<DriveItem, 'id' | 'linkKey' | 'createdAt'>): DriveItem {
    const item = { ...fields, id: randomUUID(), linkKey: randomUUID(), createdAt: Date.now() };
    this.database
      .prepare(
        `INSERT INTO driveItems VALUES
          (@id, @account, @storageType, @parentId, @name, @size, @uploadId, @linkKey, @createdAt)`,
      )
      .run({ ...item, account: this.account });
    return item;
  }

  find(id: string): DriveItem | undefined {
    return this.findBy('id', id);
  }

  /** Folders first, then by name. */
  list(storageType: string): DriveItem[] {
    return this.database
      .prepare<unknown[], DriveItem>(
        `SELECT * FROM driveItems WHERE account = ? AND storageType = ?
          ORDER BY uploadId IS NOT NULL, name COLLATE NOCASE, id`,
      )
      .all(this.account, storageType);
  }

  pathOf({ parentId, name }: DriveItem): string {
    const parent = this.find(parentId);
    return `${parent ? this.pathOf(parent) : ''}/${name}`;
  }

  findByLinkKey(linkKey: string): DriveItem | undefined {
    return this.findBy('linkKey', linkKey);
  }

  contentPath(uploadId: string): string {
    return join(this.directory, uploadId);
  }

  private findBy(column: 'id' | 'linkKey', value: string): DriveItem | undefined {
    return this.database
      .prepare<unknown[], DriveItem>(`SELECT * FROM driveItems WHERE ${column} = ? AND account = ?`)
      .get(value, this.account);
  }
}
