import type { Database } from 'better-sqlite3';

/** What happened to a folder, a tag or a mail; the numbers are the core API's. */
export const ChangeAction = { Add: 1, Modify: 2, Delete: 3 } as const;
export type ChangeAction = (typeof ChangeAction)[keyof typeof ChangeAction];

/** One change that clients have to follow. */
export interface Change {
  kind: 'folder' | 'tag' | 'mail' | 'signatures';
  action: ChangeAction;
  objectId: string;
  /** The folder of a changed mail; the empty text for folders and tags. */
  folderId: string;
}

export const changeTables = `
  CREATE TABLE changes (
    position INTEGER PRIMARY KEY AUTOINCREMENT,
    account INTEGER NOT NULL,
    kind TEXT NOT NULL,
    folderId TEXT NOT NULL,
    objectId TEXT NOT NULL,
    action INTEGER NOT NULL
  );
  CREATE INDEX changesOfAccount ON changes (account, kind, position);
`;

/**
 * What changed in one mailbox, in order; clients request everything after the position they know.
 */
export class ChangeLog {
  readonly #database: Database;
  readonly #account: number;
  readonly #onChange: (change: Change) => void;

  constructor(database: Database, account: number, onChange: (change: Change) => void) {
    this.#database = database;
    this.#account = account;
    this.#onChange = onChange;
  }

  /** Notes a change, and tells those who wait for one. */
  add(change: Change): void {
    this.#database
      .prepare(
        `INSERT INTO changes (account, kind, folderId, objectId, action)
          VALUES (@account, @kind, @folderId, @objectId, @action)`,
      )
      .run({ ...change, account: this.#account });
    this.#onChange(change);
  }

  /** The highest id that a folder or a tag of the mailbox has ever had. An id is never used again. */
  highestId(kind: 'folder' | 'tag'): number {
    const sql = 'SELECT max(CAST(objectId AS INTEGER)) FROM changes WHERE account = ? AND kind = ?';
    return Number(this.#database.prepare(sql).pluck().get(this.#account, kind) ?? 0);
  }

  /** The position after the latest change of any mailbox. */
  get position(): number {
    const latest = this.#database.prepare('SELECT max(position) FROM changes').pluck().get();
    return Number(latest ?? 0);
  }

  /**
   * The changes after a position, oldest first, each object once with what became of it;
   * of mails, only those in the given folder if there is one.
   */
  since(
    position: number,
    kind: Change['kind'],
    { folderId, limit = -1 }: { folderId?: string; limit?: number } = {},
  ): { changes: Change[]; position: number; hasMore: boolean } {
    const rows = this.#database
      .prepare<unknown[], Change & { position: number }>(
        `SELECT * FROM changes
          WHERE account = ? AND kind = ? AND folderId = ifnull(?, folderId) AND position > ?
          ORDER BY position LIMIT ?`,
      )
      .all(this.#account, kind, folderId, position, limit < 0 ? -1 : limit + 1);
    const hasMore = limit >= 0 && rows.length > limit;
    if (hasMore) rows.pop();
    const last = hasMore ? (rows.at(-1)?.position ?? position) : this.position;
    return { changes: latestOfEach(rows), position: last, hasMore };
  }
}

/** An object that was added and then changed is still new to a client that knows neither. */
function latestOfEach(changes: Change[]): Change[] {
  const latest = new Map<string, Change>();
  for (const change of changes) {
    const earlier = latest.get(change.objectId);
    const isNew = earlier?.action === ChangeAction.Add;
    const staysNew = isNew && change.action === ChangeAction.Modify;
    latest.set(change.objectId, staysNew ? earlier : change);
  }
  return [...latest.values()];
}
