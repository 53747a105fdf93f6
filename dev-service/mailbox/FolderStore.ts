/*
 * Keeps the folders of a mailbox in a SQLite table that many accounts share, so the statements
 * carry the account number. Where folders are read with totals, the mails are counted at that
 * moment and no counter has to be kept in step. Creating, changing or removing a folder writes the
 * row first and then an entry in the change log, while the built-in folders go in without an
 * entry. The log also supplies the number from which the next id is made.
 */
import type { Database } from 'better-sqlite3';
import { ChangeAction, type ChangeLog } from './ChangeLog.ts';
import { FolderType, systemFolders } from './folders.ts';

export interface Folder {
  id: string;
  name: string;
  type: number;
  /** The folder above; the empty text at the top. */
  parentId: string;
  position: number;
  /** 1 for the folder that collects the mail of a POP account. */
  pop: 0 | 1;
}

/** A folder with its present counts. */
export interface CountedFolder extends Folder {
  total: number;
  unread: number;
}

export const folderTables = `
  CREATE TABLE folders (
    account INTEGER NOT NULL,
    id TEXT NOT NULL,
    name TEXT NOT NULL,
    type INTEGER NOT NULL,
    parentId TEXT NOT NULL,
    position INTEGER NOT NULL,
    pop INTEGER NOT NULL,
    PRIMARY KEY (account, id)
  );
`;

/**
 * Keeps custom ids clear of the built-in ones, which are small numbers such as '2' and '8'.
 */
const firstCustomId = 101;

/**
 * Both counts are subqueries tied to the folder's row, so a folder without mails gets 0 and still
 * appears.
 */
const withCounts = `SELECT id, name, type, parentId, position, pop,
  (SELECT count(*) FROM mails WHERE account = folders.account AND folderId = folders.id) AS total,
  (SELECT count(*) FROM mails
    WHERE account = folders.account AND folderId = folders.id AND isRead = 0) AS unread
  FROM folders`;

/** The folders of one mailbox. */
export class FolderStore {
  readonly #database: Database;
  readonly #account: number;
  readonly #log: ChangeLog;

  constructor(database: Database, account: number, log: ChangeLog) {
    this.#database = database;
    this.#account = account;
    this.#log = log;
  }

  /** Creates the folders that every mailbox has. */
  addSystemFolders(): void {
    // The index becomes the position, here 0 to 4. A second call for the same account fails on the
    // primary key.
    for (const [position, folder] of systemFolders.entries()) {
      this.#insert({ ...folder, parentId: '', position, pop: 0 });
    }
  }

  /** All folders in their order. */
  list(): CountedFolder[] {
    return this.#database
      .prepare<[number], CountedFolder>(`${withCounts} WHERE account = ? ORDER BY position, id`)
      .all(this.#account);
  }

  has(id: string): boolean {
    // Leaves out the counts, because only the existence of a row matters here.
    const sql = 'SELECT 1 FROM folders WHERE account = ? AND id = ?';
    return this.#database.prepare(sql).get(this.#account, id) !== undefined;
  }

  nameOf(id: string): string | undefined {
    const sql = 'SELECT name FROM folders WHERE account = ? AND id = ?';
    return this.#database.prepare<unknown[], string>(sql).pluck().get(this.#account, id);
  }

  find(id: string): CountedFolder | undefined {
    return this.#database
      .prepare<unknown[], CountedFolder>(`${withCounts} WHERE account = ? AND id = ?`)
      .get(this.#account, id);
  }

  /** Makes a folder, as the last one below its parent. */
  create(name: string, parentId: string, pop: Folder['pop'] = 0): CountedFolder {
    // With 104 as the log's highest id the folder gets '105'; with anything below 100 it gets
    // '101'.
    const id = String(Math.max(this.#log.highestId('folder') + 1, firstCustomId));
    const last = this.#database
      .prepare('SELECT max(position) FROM folders WHERE account = ?')
      .pluck()
      .get(this.#account);
    // The maximum is taken over the whole account, not just the siblings, so the folder also comes
    // last below its parent. After the built-in positions 0 to 4 it is 5; without any folder the
    // maximum is null and the result 0.
    const position = Number(last ?? -1) + 1;
    const folder = { id, name, type: FolderType.CustomMailFolder, parentId, position, pop };
    this.#insert(folder);
    this.#note(id, ChangeAction.Add);
    return { ...folder, total: 0, unread: 0 };
  }

  /** Changes a folder's name, parent or position. */
  change(folder: Folder, changes: Partial<Pick<Folder, 'name' | 'parentId' | 'position'>>): void {
    // All three columns are written, so a field absent from `changes` takes its value from
    // `folder`, and an outdated `folder` would bring old values back. Other folders keep their
    // positions.
    this.#database
      .prepare(
        `UPDATE folders SET name = @name, parentId = @parentId, position = @position
          WHERE account = @account AND id = @id`,
      )
      .run({ ...folder, ...changes, account: this.#account });
    this.#note(folder.id, ChangeAction.Modify);
  }

  /** Removes a folder; its mails must have gone before. */
  remove(id: string): void {
    this.#database
      .prepare('DELETE FROM folders WHERE account = ? AND id = ?')
      .run(this.#account, id);
    this.#note(id, ChangeAction.Delete);
  }

  #insert(folder: Folder): void {
    // The values follow the column order of the table, which must change together with this list.
    this.#database
      .prepare(
        'INSERT INTO folders VALUES (@account, @id, @name, @type, @parentId, @position, @pop)',
      )
      .run({ ...folder, account: this.#account });
  }

  #note(objectId: string, action: ChangeAction): void {
    this.#log.add({ kind: 'folder', action, objectId, folderId: '' });
  }
}
