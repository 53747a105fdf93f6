/*
 * Keeps calendar folders and events as JSON in two SQLite tables, with the fields needed as keys
 * in columns of their own. Reads go through `#select`, which parses fresh objects, and writes
 * through `#upsert`, so a change to a returned object lasts only once it is saved again.
 * Permissions are stored here but not checked. The tables in `calendarTables` must exist before
 * the methods are called.
 */
import type { Database } from 'better-sqlite3';
import { type CalendarFolderPermission, DefaultCalendarFolderId } from 'corvane-interface';
import type { StoredEvent } from './StoredEvent.ts';

/**
 * `#upsert` fills the columns by position, so both tables need the order owner, key, data. The
 * extra index serves `copiesOf`, which searches by `uid` alone; the primary key starts with the
 * owner and can't help there.
 */
export const calendarTables = `
  CREATE TABLE calendarFolders (
    owner TEXT NOT NULL,
    id TEXT NOT NULL,
    data TEXT NOT NULL,
    PRIMARY KEY (owner, id)
  );
  CREATE TABLE calendarEvents (
    owner TEXT NOT NULL,
    uid TEXT NOT NULL,
    data TEXT NOT NULL,
    PRIMARY KEY (owner, uid)
  );
  CREATE INDEX calendarEventCopies ON calendarEvents (uid);
`;

/**
 * An id is unique within one owner's calendars, so a folder needs both parts to be identified.
 */
export interface FolderPlace {
  owner: string;
  id: string;
}

export interface StoredFolder extends FolderPlace {
  name: string;
  color?: string;
  selected: boolean;
  defaultPerm: CalendarFolderPermission;
  /**
   * Keyed by the viewer's email. An entry here takes the place of `defaultPerm` for that viewer,
   * even when it allows less.
   */
  grants: Record<string, CalendarFolderPermission>;
  /** Set when the folder only shows another user's calendar. */
  source?: FolderPlace;
}

export function createFolder(
  folder: Pick<StoredFolder, 'owner' | 'id' | 'name'> & Partial<StoredFolder>,
): StoredFolder {
  // The given fields come last and override the defaults.
  return { selected: true, defaultPerm: '0', grants: {}, ...folder };
}

/** Everyone's calendars, by email address: rooms and staff without a mailbox have one, too. */
export class CalendarStore {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Starts with the default calendar, which always exists. */
  foldersOf(owner: string): StoredFolder[] {
    const stored = this.#select<StoredFolder>('calendarFolders WHERE owner = ?', owner);
    // A default calendar that was never saved is made up on each read. It gets a row when it is
    // first passed to `saveFolder`.
    const main =
      stored.find(({ id }) => id === DefaultCalendarFolderId) ??
      createFolder({ owner, id: DefaultCalendarFolderId, name: 'Calendar', color: '#0089ff' });
    return [main, ...stored.filter((folder) => folder !== main)];
  }

  /**
   * Goes through `foldersOf` rather than the table, so that the default calendar is found even
   * without a row.
   */
  findFolder({ owner, id }: FolderPlace): StoredFolder | undefined {
    return this.foldersOf(owner).find((folder) => folder.id === id);
  }

  /** The folders of other users that show a calendar. */
  subscriptionsTo({ owner, id }: FolderPlace): StoredFolder[] {
    // The source has no columns of its own, so the query looks into the JSON. Folders without a
    // source yield NULL there and don't match.
    const from =
      "calendarFolders WHERE data ->> '$.source.owner' = ? AND data ->> '$.source.id' = ?";
    return this.#select(from, owner, id);
  }

  saveFolder(folder: StoredFolder): void {
    this.#upsert('calendarFolders', folder.owner, folder.id, folder);
  }

  removeFolder({ owner, id }: FolderPlace): void {
    this.#database.prepare('DELETE FROM calendarFolders WHERE owner = ? AND id = ?').run(owner, id);
  }

  eventsOf(owner: string, folderId?: string): StoredEvent[] {
    const events = this.#select<StoredEvent>('calendarEvents WHERE owner = ?', owner);
    return events.filter((event) => folderId === undefined || event.folderId === folderId);
  }

  findEvent(owner: string, uid: string): StoredEvent | undefined {
    return this.#select<StoredEvent>('calendarEvents WHERE owner = ? AND uid = ?', owner, uid)[0];
  }

  /** The attendees' copies of the organizer's event. */
  copiesOf({ uid, master }: StoredEvent): StoredEvent[] {
    const copies = this.#select<StoredEvent>('calendarEvents WHERE uid = ?', uid);
    // The same `uid` can occur under another `master`, and such events are no copies of this one.
    // The second condition leaves out the organizer's own event.
    return copies.filter((copy) => copy.master === master && copy.owner !== master);
  }

  saveEvent(event: StoredEvent): void {
    this.#upsert('calendarEvents', event.owner, event.uid, event);
  }

  removeEvent({ owner, uid }: StoredEvent): void {
    this.#database
      .prepare('DELETE FROM calendarEvents WHERE owner = ? AND uid = ?')
      .run(owner, uid);
  }

  /** Runs the writes together, or not at all if they throw. */
  transaction<Value>(write: () => Value): Value {
    // `write` has to be synchronous: better-sqlite3 commits when it returns, so work after an
    // `await` would fall outside the transaction.
    return this.#database.transaction(write)();
  }

  #select<Row>(from: string, ...values: string[]): Row[] {
    // `from` becomes part of the SQL text, so it must be a constant of this class, with outside
    // values passed as parameters. Ordering by `rowid` lists rows as they were first inserted.
    return this.#database
      .prepare<string[], string>(`SELECT data FROM ${from} ORDER BY rowid`)
      .pluck()
      .all(...values)
      .map((data) => JSON.parse(data));
  }

  #upsert(table: string, owner: string, key: string, data: object): void {
    // Updating on conflict keeps the row and its `rowid`, so a changed folder or event holds its
    // place in the lists. Replacing the row would move it to the end.
    this.#database
      .prepare(
        `INSERT INTO ${table} VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET data = excluded.data`,
      )
      .run(owner, key, JSON.stringify(data));
  }
}
