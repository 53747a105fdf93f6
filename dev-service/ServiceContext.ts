import type { Database } from 'better-sqlite3';

/** What the interfaces of one running service share. */
export interface ServiceContext {
  /** Where the service answers, without a slash at the end. */
  origin: string;
  database: Database;
}
