/*
 * Keeps the files and folders of all drives in one SQLite table, as a tree linked by `parentId`,
 * and the people they are shared with in a second one. Queries pass through `#select` and `#sum`,
 * which combine a condition with bound parameters. An item without an `uploadId` is a folder, and
 * both the sorting and the walk down the tree depend on that. Methods that make several changes
 * don't open a transaction themselves; `atomically` is there for callers who need one.
 */
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Person } from 'corvane-spec';
import { DriveUploads, driveUploadTables } from './DriveUploads.ts';

/**
 * For a new database: a second run would fail because the tables exist. `NOCASE` on the name makes
 * both comparison and sorting ignore the case of ASCII letters.
 */
export const driveTables = `${driveUploadTables}
  CREATE TABLE driveItems (
    id TEXT PRIMARY KEY,
    owner TEXT NOT NULL,
    storageType TEXT NOT NULL,
    parentId TEXT NOT NULL,
    name TEXT NOT NULL COLLATE NOCASE,
    description TEXT NOT NULL,
    size INTEGER NOT NULL,
    uploadId TEXT,
    linkKey TEXT NOT NULL UNIQUE,
    creatorName TEXT NOT NULL,
    creatorEmail TEXT NOT NULL,
    createdAt INTEGER NOT NULL,
    updatedAt INTEGER NOT NULL
  );
  CREATE INDEX driveItemsInOrder
    ON driveItems (parentId, owner, storageType, uploadId IS NOT NULL, name, id);
  CREATE INDEX driveItemsByName ON driveItems (parentId, name);
  CREATE TABLE driveShares (
    itemId TEXT NOT NULL,
    email TEXT NOT NULL,
    name TEXT NOT NULL,
    PRIMARY KEY (itemId, email)
  );
`;

export const rootFolderId = '/#user/';
export const netDisk = 'corvane_mt_netdisk';
export const transferStation = 'corvane_mt_tempfilespace';

export interface Drive {
  /** The email address of a user or a group. */
  owner: string;
  storageType: string;
}

export interface DriveFolder extends Drive {
  /**
   * The id of a folder, or `rootFolderId` at the top of a drive, for which there is no row.
   */
  parentId: string;
}

export interface DriveItem extends DriveFolder {
  id: string;
  name: string;
  description: string;
  size: number;
  /** Names the content, which copies share. A folder has none. */
  uploadId: string | null;
  /** Whoever knows it can download the file without signing in. */
  linkKey: string;
  creatorName: string;
  creatorEmail: string;
  createdAt: number;
  updatedAt: number;
}

export type NewDriveItem = DriveFolder &
  Pick<DriveItem, 'name' | 'size' | 'uploadId'> &
  Partial<Pick<DriveItem, 'description' | 'createdAt'>>;

const inDrive = 'owner = @owner AND storageType = @storageType';
const filters = {
  folder: `parentId = @value AND ${inDrive}`,
  /** The value is a JSON array, see `inEachCase`. */
  keyword: `${inDrive} AND EXISTS (
    SELECT 1 FROM json_each(@value) AS each WHERE instr(lower(name), lower(each.value)))`,
  sharedWith: 'id IN (SELECT itemId FROM driveShares WHERE email = @value)',
  sharedBy: 'owner = @value AND id IN (SELECT itemId FROM driveShares)',
};

export type DriveQuery = Drive & { filter: keyof typeof filters; value: string };

/** The items of all drives. `driveAccess.ts` decides which of them an account may use. */
export class DriveStore {
  readonly uploads: DriveUploads;
  readonly #database: Database;

  constructor(database: Database, account: number) {
    this.#database = database;
    // The account is passed to the uploads alone; the item methods don't filter by it.
    this.uploads = new DriveUploads(database, account);
  }

  add(fields: NewDriveItem, creator: Person): DriveItem {
    const { description = '', createdAt = Date.now() } = fields;
    const item: DriveItem = {
      ...fields,
      id: randomUUID(),
      linkKey: randomUUID(),
      description,
      creatorName: creator.name,
      creatorEmail: creator.email,
      createdAt,
      updatedAt: createdAt,
    };
    // The statement names no columns, so the values have to follow the column order in
    // `driveTables`.
    this.#database
      .prepare(
        `INSERT INTO driveItems VALUES (@id, @owner, @storageType, @parentId, @name, @description,
          @size, @uploadId, @linkKey, @creatorName, @creatorEmail, @createdAt, @updatedAt)`,
      )
      .run(item);
    return item;
  }

  /**
   * Writes the place, name, description and `updatedAt` as given. Changes to the size, content,
   * link key or creator are not saved, and the caller has to set `updatedAt`.
   */
  update(item: DriveItem): void {
    this.#database
      .prepare(
        `UPDATE driveItems SET owner = @owner, storageType = @storageType, parentId = @parentId,
          name = @name, description = @description, updatedAt = @updatedAt WHERE id = @id`,
      )
      .run(item);
  }

  /** Removes an item with everything inside it. */
  remove(item: DriveItem): void {
    // The list is complete before the first deletion; otherwise deleted folders could no longer
    // lead to what is inside them.
    for (const { id } of [item, ...this.descendantsOf(item)]) {
      this.#database.prepare('DELETE FROM driveItems WHERE id = ?').run(id);
      // The tables have no foreign key between them, so shares would outlive their item without
      // this.
      this.unshare(id);
    }
  }

  /** Everything in a user's or group's drives, at any depth. */
  itemsOf(owner: string): DriveItem[] {
    return this.#select('owner = ?', owner);
  }

  removeAllOf(owner: string): void {
    // The list also holds items that go with their folder. Removing those again matches no rows.
    for (const item of this.itemsOf(owner)) this.remove(item);
  }

  find(id: string): DriveItem | undefined {
    return this.#select('id = ?', id)[0];
  }

  findByLinkKey(linkKey: string): DriveItem | undefined {
    return this.#select('linkKey = ?', linkKey)[0];
  }

  /** Ignores letter case. */
  findByName(folder: DriveFolder, name: string): DriveItem | undefined {
    const condition = `parentId = @parentId AND name = @name AND ${inDrive}`;
    return this.#select(condition, { ...folder, name })[0];
  }

  /** Folders first, then by name. */
  list(query: DriveQuery, { offset, length }: { offset: number; length: number }) {
    const filter = filters[query.filter];
    // `uploadId IS NOT NULL` is 0 for folders, which puts them first. The id settles the order of
    // equal names, so that pages neither repeat nor skip items. The index `driveItemsInOrder` has
    // the same order.
    const order = 'ORDER BY uploadId IS NOT NULL, name, id LIMIT @length OFFSET @offset';
    return {
      items: this.#select(`${filter} ${order}`, { ...query, offset, length }),
      total: this.#sum('1', filter, query),
    };
  }

  childrenOf({ id }: DriveItem): DriveItem[] {
    return this.#select('parentId = ?', id);
  }

  descendantsOf(item: DriveItem): DriveItem[] {
    // Files end the recursion. A folder moved into its own subtree would make it endless, so moves
    // have to rule that out beforehand.
    if (item.uploadId) return [];
    return this.childrenOf(item).flatMap((child) => [child, ...this.descendantsOf(child)]);
  }

  /** The folders above an item from the top down, then the item. */
  chainOf(item: DriveItem): DriveItem[] {
    // A parent that no longer exists ends the chain like the root does. For file c in folder b in
    // folder a, the result is a, b, c.
    const parent = item.parentId === rootFolderId ? undefined : this.find(item.parentId);
    return parent ? [...this.chainOf(parent), item] : [item];
  }

  usedBytes(drive: Drive): number {
    // Adds up the rows, so copies count in full although they share their content.
    return this.#sum('size', inDrive, drive);
  }

  share(itemId: string, { email, name }: Person): void {
    this.#database
      .prepare('INSERT OR REPLACE INTO driveShares VALUES (?, ?, ?)')
      .run(itemId, email, name);
  }

  /** Without `email`, revokes everybody's access. */
  unshare(itemId: string, email?: string): void {
    // With null, `coalesce` compares each email with itself, which is true for every row of the
    // item.
    this.#database
      .prepare('DELETE FROM driveShares WHERE itemId = ? AND email = coalesce(?, email)')
      .run(itemId, email ?? null);
  }

  recipientsOf(itemId: string): Person[] {
    return this.#database
      .prepare<[string], Person>('SELECT name, email FROM driveShares WHERE itemId = ? ORDER BY 1')
      .all(itemId);
  }

  /** Undoes all changes if `change` throws. */
  atomically(change: () => void): void {
    // `change` has to be synchronous: the transaction is committed as soon as it returns.
    this.#database.transaction(change)();
  }

  /**
   * `condition` becomes part of the SQL, and may go on with an ORDER BY as in `list`. Values from
   * outside belong in `parameter`.
   */
  #select(condition: string, parameter: unknown): DriveItem[] {
    return this.#database
      .prepare<unknown[], DriveItem>(`SELECT * FROM driveItems WHERE ${condition}`)
      .all(parameter);
  }

  #sum(term: '1' | 'size', condition: string, parameters: object): number {
    const sql = `SELECT sum(${term}) FROM driveItems WHERE ${condition}`;
    // Summing the term 1 counts rows. SQL's sum over no rows is null, which becomes 0 here.
    return this.#database.prepare<unknown[], number | null>(sql).pluck().get(parameters) ?? 0;
  }
}
