/*
 * Keeps each template as one JSON record, with its id and draft flag repeated in columns for
 * lookups. Writes go through `save` and reads through `#select`, which parses a new object each
 * time, so changing a returned template has no effect until it is saved.
 */
import { randomUUID } from 'node:crypto';
import type { Database } from 'better-sqlite3';
import type { Person } from 'corvane-spec';
import type { MailAttachment } from '../mailbox/Mail.ts';

export const templateTables = `
  CREATE TABLE templates (
    id TEXT PRIMARY KEY,
    isDraft INTEGER NOT NULL,
    record TEXT NOT NULL
  );
`;

export interface Template {
  id: string;
  type: 'personal' | 'domainShared';
  isDraft: boolean;
  /** The template that publishing this draft replaces. */
  sourceId?: string;
  ownerEmail: string;
  name: string;
  message: {
    subject: string;
    body: { bodyHtml: string };
    toRecipients: Person[];
    ccRecipients: Person[];
    bccRecipients: Person[];
    extensions: Record<string, unknown>;
  };
  attachments: MailAttachment[];
  scope: { uids: string[]; depids: string[] };
}

/** The templates and template drafts of all accounts. `templateAccess.ts` guards them. */
export class TemplateStore {
  readonly #database: Database;

  constructor(database: Database) {
    this.#database = database;
  }

  add(fields: Omit<Template, 'id'>): Template {
    return this.save({ ...fields, id: randomUUID() });
  }

  /**
   * Replaces the whole record of the same id, so the caller must pass a complete template. The
   * column and the record take `isDraft` from the same object and stay in step.
   */
  save(template: Template): Template {
    this.#database
      .prepare('INSERT OR REPLACE INTO templates VALUES (?, ?, ?)')
      .run(template.id, Number(template.isDraft), JSON.stringify(template));
    return template;
  }

  remove(id: string): void {
    this.#database.prepare('DELETE FROM templates WHERE id = ?').run(id);
  }

  find(id: string): Template | undefined {
    return this.#select('id = ?', id)[0];
  }

  /** By name. */
  published(): Template[] {
    // Sorted here because the name exists only inside the JSON.
    return this.#select('isDraft = ?', 0).sort((a, b) => a.name.localeCompare(b.name));
  }

  /**
   * The condition becomes part of the SQL text, so it must be a fixed string from this class; only
   * the value is bound.
   */
  #select(condition: string, value: unknown): Template[] {
    return this.#database
      .prepare<unknown[], string>(`SELECT record FROM templates WHERE ${condition}`)
      .pluck()
      .all(value)
      .map((record) => JSON.parse(record));
  }
}
