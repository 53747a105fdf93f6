import type { Database } from 'better-sqlite3';

/** A mailbox that people can sign in to. */
export interface Account {
  uid: number;
  email: string;
  displayName: string;
  /** Stands for the account in URLs that can carry no token. */
  secret: string;
  /** What the user chose in the settings, by the user setting's name. */
  settings: Record<string, unknown>;
}

export const accountTables = `
  CREATE TABLE accounts (
    uid INTEGER PRIMARY KEY,
    email TEXT NOT NULL UNIQUE COLLATE NOCASE,
    displayName TEXT NOT NULL,
    secret TEXT NOT NULL,
    settings TEXT NOT NULL
  );
`;

/** The service's mailboxes and their owners' settings. */
export class AccountStore {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  /** Opens a mailbox. */
  add(account: Account): void {
    this.#database
      .prepare('INSERT INTO accounts VALUES (@uid, @email, @displayName, @secret, @settings)')
      .run({ ...account, settings: JSON.stringify(account.settings) });
  }

  /** The mailbox of an email address, in whatever letter case it is written. */
  find(email: string): Account | undefined {
    const row = this.#database.prepare('SELECT * FROM accounts WHERE email = ?').get(email.trim());
    return row === undefined ? undefined : toAccount(row);
  }

  /** All mailboxes, in the order in which they were opened. */
  list(): Account[] {
    return this.#database.prepare('SELECT * FROM accounts ORDER BY uid').all().map(toAccount);
  }

  /** Takes over changed settings; the others stay. */
  changeSettings(email: string, changes: Record<string, unknown>): void {
    const settings = { ...this.find(email)?.settings, ...changes };
    this.#database
      .prepare('UPDATE accounts SET settings = ? WHERE email = ?')
      .run(JSON.stringify(settings), email);
  }
}

function toAccount(row: unknown): Account {
  const account = row as Omit<Account, 'settings'> & { settings: string };
  return { ...account, settings: JSON.parse(account.settings) };
}
