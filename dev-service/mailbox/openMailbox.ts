/*
 * Gathers the stores around one account's mail over a shared database, and joins the SQL for their
 * tables. `openMailbox` makes a single `ChangeLog` and hands it to the folder, mail and tag
 * stores, which is how their changes reach `onChange`. Most stores are bound to the account by its
 * uid or address, but mail groups and templates get the database alone.
 */
import type { Database } from 'better-sqlite3';
import { CalendarStore, calendarTables } from '../calendar/CalendarStore.ts';
import { CalendarView } from '../calendar/CalendarView.ts';
import { DriveStore, driveTables } from '../drive/DriveStore.ts';
import { MailGroupStore } from '../people/MailGroupStore.ts';
import { MailSearch } from '../search/MailSearch.ts';
import type { Account } from '../state/AccountStore.ts';
import { TemplateStore, templateTables } from '../templates/TemplateStore.ts';
import { type Change, ChangeLog, changeTables } from './ChangeLog.ts';
import { FileStore, fileTables } from './FileStore.ts';
import { FolderStore, folderTables } from './FolderStore.ts';
import { MailStore } from './MailStore.ts';
import { mailTables } from './mailRows.ts';
import { RecordStore, recordTables } from './RecordStore.ts';
import { TagStore, tagTables } from './TagStore.ts';

/**
 * Nothing is put between the parts, so each has to end its last statement with a semicolon, as
 * `mailTables` does.
 */
export const mailboxTables = [
  calendarTables,
  changeTables,
  driveTables,
  fileTables,
  folderTables,
  mailTables,
  recordTables,
  tagTables,
  templateTables,
].join('');

/** One account's mail with everything around it. */
export interface Mailbox {
  /**
   * The type promises three fields only, though the whole account is passed in.
   */
  account: Pick<Account, 'uid' | 'email' | 'displayName'>;
  calendar: CalendarView;
  changes: ChangeLog;
  drive: DriveStore;
  files: FileStore;
  folders: FolderStore;
  /** The organisation's, on which access to group drives depends. */
  mailGroups: MailGroupStore;
  mails: MailStore;
  /**
   * Values kept by name, such as 'contacts' or 'heldMails'. Readers bring their own default for a
   * name that has no value yet.
   */
  records: RecordStore;
  search: MailSearch;
  tags: TagStore;
  templates: TemplateStore;
}

/** Opens an account's mailbox; `onChange` is called for every change made through it. */
export function openMailbox(
  database: Database,
  account: Account,
  onChange: (change: Change) => void,
): Mailbox {
  const changes = new ChangeLog(database, account.uid, onChange);
  return {
    account,
    calendar: new CalendarView(new CalendarStore(database), account.email),
    changes,
    drive: new DriveStore(database, account.uid),
    files: new FileStore(database, account.uid),
    folders: new FolderStore(database, account.uid, changes),
    mailGroups: new MailGroupStore(database),
    mails: new MailStore(database, account.uid, changes),
    records: new RecordStore(database, account.uid),
    search: new MailSearch(database, account.uid),
    tags: new TagStore(database, account.uid, changes),
    templates: new TemplateStore(database),
  };
}
