import type { Database } from 'better-sqlite3';
import { ChangeAction, type ChangeLog } from './ChangeLog.ts';

export interface Tag {
  id: string;
  name: string;
  color: string;
}

/** A tag with its present counts. */
export interface CountedTag extends Tag {
  total: number;
  unread: number;
}

export const tagTables = `
  CREATE TABLE tags (
    account INTEGER NOT NULL,
    id TEXT NOT NULL,
    name TEXT NOT NULL,
    color TEXT NOT NULL,
    PRIMARY KEY (account, id)
  );
`;

/** The tags and flags that every mailbox has without making them. */
export const SystemTag = { FollowUp: '1', Complete: '2', Star: '3', Important: '11' } as const;

const firstCustomId = 1001;

const tagged = `FROM mails
  WHERE account = tags.account AND mails.tags <> '' AND mails.tags LIKE '% ' || tags.id || ' %'`;
const withCounts = `SELECT id, name, color,
  (SELECT count(*) ${tagged}) AS total, (SELECT count(*) ${tagged} AND isRead = 0) AS unread
  FROM tags`;

/** The tags that a user made in one mailbox. */
export class TagStore {
  private readonly database: Database;
  private readonly account: number;
  private readonly log: ChangeLog;

  constructor(database: Database, account: number, log: ChangeLog) {
    this.database = database;
    this.account = account;
    this.log = log;
  }

  /** All tags in the order in which they were made. */
  list(): CountedTag[] {
    return this.database
      .prepare<[number], CountedTag>(`${withCounts} WHERE account = ? ORDER BY CAST(id AS INTEGER)`)
      .all(this.account);
  }

  find(id: string): CountedTag | undefined {
    return this.database
      .prepare<unknown[], CountedTag>(`${withCounts} WHERE account = ? AND id = ?`)
      .get(this.account, id);
  }

  create(name: string, color: string): CountedTag {
    const highest = this.database
      .prepare('SELECT max(CAST(id AS INTEGER)) FROM tags WHERE account = ?')
      .pluck()
      .get(this.account);
    const tag = { id: String(Math.max(Number(highest) + 1, firstCustomId)), name, color };
    this.database
      .prepare('INSERT INTO tags VALUES (@account, @id, @name, @color)')
      .run({ ...tag, account: this.account });
    this.note(tag.id, ChangeAction.Add);
    return { ...tag, total: 0, unread: 0 };
  }

  change({ id, name, color }: Tag, changes: Partial<Omit<Tag, 'id'>>): void {
    this.database
      .prepare('UPDATE tags SET name = ?, color = ? WHERE account = ? AND id = ?')
      .run(changes.name ?? name, changes.color ?? color, this.account, id);
    this.note(id, ChangeAction.Modify);
  }

  /** Removes a tag; mails must have lost it before. */
  remove(id: string): void {
    this.database.prepare('DELETE FROM tags WHERE account = ? AND id = ?').run(this.account, id);
    this.note(id, ChangeAction.Delete);
  }

  private note(objectId: string, action: ChangeAction): void {
    this.log.add({ kind: 'tag', action, objectId, folderId: '' });
  }
}
