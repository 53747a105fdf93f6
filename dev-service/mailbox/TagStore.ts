/*
 * Keeps a mailbox's own tags in a SQLite table and counts their mails whenever tags are read. A
 * mail holds its tag ids in a text column, so the counts come from a text search and not from a
 * join. Creating, changing and removing a tag each write the table first and then the change log,
 * which also supplies the number for the next id.
 */
import type { Database } from 'better-sqlite3';
import { ChangeAction, type ChangeLog } from './ChangeLog.ts';

export interface Tag {
  id: string;
  name: string;
  color: string;
  /** The place in the user's order, from 1. */
  position: number;
  /** Set by the assistant according to `aiDescription`. */
  ai: boolean;
  aiDescription: string;
}

type TagRow = Omit<CountedTag, 'ai'> & { ai: number };

/**
 * SQLite has no boolean type, so `ai` is stored as 0 or 1 and turned back here.
 */
const toTag = (row: TagRow): CountedTag => ({ ...row, ai: row.ai === 1 });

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
    position INTEGER NOT NULL,
    ai INTEGER NOT NULL,
    aiDescription TEXT NOT NULL,
    PRIMARY KEY (account, id)
  );
`;

/** The tags and flags that every mailbox has without making them. */
export const SystemTag = { FollowUp: '1', Complete: '2', Star: '3', Important: '11' } as const;

/**
 * Far above the system tags, whose highest id is '11', so the two kinds cannot collide.
 */
const firstCustomId = 1001;

/**
 * The spaces around the id keep tag '1' from matching a mail that has only '11': ' 11 ' does not
 * contain ' 1 '. The text ends inside a WHERE clause, so that further conditions can be appended
 * with AND.
 */
const tagged = `FROM mails
  WHERE account = tags.account AND mails.tags <> '' AND mails.tags LIKE '% ' || tags.id || ' %'`;
const withCounts = `SELECT id, name, color, position, ai, aiDescription,
  (SELECT count(*) ${tagged}) AS total, (SELECT count(*) ${tagged} AND isRead = 0) AS unread
  FROM tags`;

/** The tags that a user made in one mailbox. */
export class TagStore {
  readonly #database: Database;
  readonly #account: number;
  readonly #log: ChangeLog;

  constructor(database: Database, account: number, log: ChangeLog) {
    this.#database = database;
    this.#account = account;
    this.#log = log;
  }

  /** In the user's order. */
  list(): CountedTag[] {
    return this.#database
      .prepare<[number], TagRow>(`${withCounts} WHERE account = ? ORDER BY position`)
      .all(this.#account)
      .map(toTag);
  }

  find(id: string): CountedTag | undefined {
    const row = this.#database
      .prepare<unknown[], TagRow>(`${withCounts} WHERE account = ? AND id = ?`)
      .get(this.#account, id);
    return row && toTag(row);
  }

  create(
    name: string,
    color: string,
    { ai = false, aiDescription = '' }: Partial<Tag> = {},
  ): CountedTag {
    const last = this.#database
      .prepare('SELECT max(position) FROM tags WHERE account = ?')
      .pluck()
      .get(this.#account);
    // If the log's highest tag id is 1004, the new one is '1005'; below 1000 it is '1001'.
    const id = String(Math.max(this.#log.highestId('tag') + 1, firstCustomId));
    // Positions start at 1: without tags the maximum is null, which counts as 0.
    const tag = { id, name, color, position: Number(last ?? 0) + 1, ai, aiDescription };
    this.#write(tag);
    this.#note(id, ChangeAction.Add);
    return { ...tag, total: 0, unread: 0 };
  }

  change(tag: Tag, changes: Partial<Omit<Tag, 'id'>>): void {
    // The whole row is replaced, so `tag` must be complete and current; `changes` only overrides
    // the fields it names.
    this.#write({ ...tag, ...changes });
    this.#note(tag.id, ChangeAction.Modify);
  }

  /** Removes a tag; mails must have lost it before. */
  remove(id: string): void {
    this.#database.prepare('DELETE FROM tags WHERE account = ? AND id = ?').run(this.#account, id);
    this.#note(id, ChangeAction.Delete);
  }

  #write(tag: Tag): void {
    // A row with the same account and id is overwritten, which lets creating and changing share
    // this statement. better-sqlite3 cannot bind booleans, hence the number for `ai`.
    this.#database
      .prepare(
        'INSERT OR REPLACE INTO tags VALUES (@account, @id, @name, @color, @position, @ai, @aiDescription)',
      )
      .run({ ...tag, ai: Number(tag.ai), account: this.#account });
  }

  #note(objectId: string, action: ChangeAction): void {
    this.#log.add({ kind: 'tag', action, objectId, folderId: '' });
  }
}
