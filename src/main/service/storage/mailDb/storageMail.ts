/*
 * Defines how a mail is laid out as a row of mail.db and converts between that row and a
 * `CoreApiMail`. One column map feeds the table definition, the column lists of the queries and
 * the order of inserted values. Writing turns booleans into bits and structured fields into JSON,
 * with NULL for absent optional fields; reading reverses this and passes the result through
 * `readAs`. The attachment conditions depend on the writer storing an empty list as NULL.
 */
import type { CoreApiMail } from 'corvane-incremental-sync';
import { readAs } from 'corvane-interface/responses';
import { jsonParse } from 'corvane-spec';

export const storageMailSchemaName = 'StorageMail';

/** A row of `StorageMail`. Booleans are 0 or 1, and structured fields are JSON. */
export interface StorageMail {
  itemId: string;
  folderId: string;
  mailFrom: string | null;
  from: string;
  to: string | null;
  cc: string | null;
  bcc: string | null;
  subject: string | null;
  summary: string | null;
  /** Both bodies are null until the body has been fetched. */
  bodyHTML: string | null;
  bodyPlain: string | null;
  sender: string | null;
  read: number;
  messageId: string;
  sessionId: string;
  forwarded: number;
  replied: number;
  priority: number;
  date: number;
  extendHeaders: string | null;
  replyTos: string | null;
  attachList: string | null;
  bigAttachList: string | null;
  resourceList: string | null;
  extData: string | null;
  separatedSend: number | null;
  tags: string | null;
  flag: string;
  calendar: string | null;
  sentStatus: string | null;
  isTimingSend: string | null;
  revokeStatus: string | null;
  confidentialityForSave: string | null;
  html: number | null;
}

/** A row as lists read it: without the bodies. */
export type StorageMailHead = Omit<StorageMail, 'bodyHTML' | 'bodyPlain'> & Partial<StorageMail>;

const text = 'varchar NOT NULL';
const optionalText = 'varchar';
const flag = 'boolean NOT NULL';
const optionalFlag = 'boolean';
const integer = 'integer NOT NULL';

/**
 * `satisfies` fails the type check when a field of `StorageMail` has no column here or a column
 * has no field.
 */
export const storageMailColumns = {
  itemId: 'varchar PRIMARY KEY NOT NULL',
  folderId: text,
  mailFrom: optionalText,
  from: text,
  to: optionalText,
  cc: optionalText,
  bcc: optionalText,
  subject: optionalText,
  summary: optionalText,
  bodyHTML: optionalText,
  bodyPlain: optionalText,
  sender: optionalText,
  read: flag,
  messageId: text,
  sessionId: text,
  forwarded: flag,
  replied: flag,
  priority: integer,
  date: integer,
  extendHeaders: optionalText,
  replyTos: optionalText,
  attachList: optionalText,
  bigAttachList: optionalText,
  resourceList: optionalText,
  extData: optionalText,
  separatedSend: optionalFlag,
  tags: optionalText,
  flag: text,
  calendar: optionalText,
  sentStatus: optionalText,
  isTimingSend: optionalText,
  revokeStatus: optionalText,
  confidentialityForSave: optionalText,
  html: optionalFlag,
} satisfies Record<keyof StorageMail, string>;

/**
 * `Object.keys` keeps the order of declaration. `MailRepository.insert` takes column names,
 * placeholders and values from this one list, so they line up by position.
 */
export const storageMailColumnNames = Object.keys(storageMailColumns) as (keyof StorageMail)[];

export const QueryMailListSelect = storageMailColumnNames.filter(
  (column) => column !== 'bodyHTML' && column !== 'bodyPlain',
);

/** Queries must repeat these conditions verbatim for SQLite to use the partial indexes. */
export const hasAttachCondition = '(attachList IS NOT NULL OR bigAttachList IS NOT NULL)';
/**
 * The exact opposite of the condition above, so each row belongs to one of the two partial
 * indexes. A stored '[]' would count as having attachments.
 */
export const noAttachCondition = '(attachList IS NULL AND bigAttachList IS NULL)';

/** The `extData` entry that holds the two fields without a column. */
const confidentialOwnerKey = 'localConfidentialOwner';

/**
 * Absent optional fields become null, not undefined. `MailRepository.update` skips undefined
 * columns but writes null, so a converted row passed to it also clears what the mail no longer
 * has.
 */
export function coreApiMailToStorageMail(mail: CoreApiMail): StorageMail {
  const { confidentialOwner, confidentialOwnerMailId } = mail;
  // With only a `confidentialOwnerMailId` of 'm1', `extData` {a: 1} is stored as {a: 1,
  // localConfidentialOwner: {confidentialOwnerMailId: 'm1'}}, because `JSON.stringify` drops the
  // undefined owner. When both fields are undefined, `extData` stays as it is, and an absent one
  // is still stored as NULL.
  const extData =
    (confidentialOwner ?? confidentialOwnerMailId) === undefined
      ? mail.extData
      : { ...mail.extData, [confidentialOwnerKey]: { confidentialOwner, confidentialOwnerMailId } };
  return {
    itemId: mail.itemId,
    folderId: mail.folderId,
    mailFrom: mail.mailfrom ?? null,
    from: JSON.stringify(mail.from),
    to: toJson(mail.to),
    cc: toJson(mail.cc),
    bcc: toJson(mail.bcc),
    subject: mail.subject ?? null,
    summary: mail.summary ?? null,
    bodyHTML: mail.bodyHTML ?? null,
    bodyPlain: mail.bodyPlain ?? null,
    sender: toJson(mail.sender),
    read: Number(mail.read),
    messageId: mail.messageId,
    sessionId: mail.sessionId,
    forwarded: Number(mail.forwarded),
    replied: Number(mail.replied),
    priority: mail.priority,
    date: mail.date,
    extendHeaders: toJson(mail.extendHeaders),
    replyTos: toJson(mail.replyTos),
    attachList: toJsonUnlessEmpty(mail.attachList),
    bigAttachList: toJsonUnlessEmpty(mail.bigAttachList),
    resourceList: toJsonUnlessEmpty(mail.resourceList),
    extData: toJson(extData),
    separatedSend: toBit(mail.separatedSend),
    tags: toJson(mail.tags),
    flag: mail.flag,
    calendar: toJson(mail.calendar),
    sentStatus: mail.sentStatus ?? null,
    isTimingSend: mail.isTimingSend ?? null,
    revokeStatus: mail.revokeStatus ?? null,
    confidentialityForSave: toJson(mail.confidentialityForSave),
    html: toBit(mail.html),
  };
}

/** Reads it like a response, as earlier versions have stored mail as it came. */
export function storageMailToCoreApiMail(row: StorageMailHead): CoreApiMail {
  const storedExtData = fromJson<Record<string, object>>(row.extData);
  // Takes the extra entry out again, so that it doesn't show up in `extData`; the spread at the
  // end of `mail` puts its fields back on the mail itself. The default {} only lets the
  // destructuring work without stored data: `storedExtData && extData` still gives undefined then.
  const { [confidentialOwnerKey]: confidentialOwner, ...extData } = storedExtData ?? {};
  // A head row has no bodies, so both come out undefined, just as for a mail whose body hasn't
  // been fetched.
  const mail = {
    itemId: row.itemId,
    folderId: row.folderId,
    mailfrom: row.mailFrom ?? undefined,
    from: fromJson(row.from),
    to: fromJson(row.to),
    cc: fromJson(row.cc),
    bcc: fromJson(row.bcc),
    subject: row.subject ?? undefined,
    summary: row.summary ?? undefined,
    bodyHTML: row.bodyHTML ?? undefined,
    bodyPlain: row.bodyPlain ?? undefined,
    sender: fromJson(row.sender),
    read: row.read === 1,
    messageId: row.messageId,
    sessionId: row.sessionId,
    forwarded: row.forwarded === 1,
    replied: row.replied === 1,
    priority: row.priority,
    date: row.date,
    extendHeaders: fromJson(row.extendHeaders),
    replyTos: fromJson(row.replyTos),
    attachList: fromJson(row.attachList),
    bigAttachList: fromJson(row.bigAttachList),
    resourceList: fromJson(row.resourceList),
    extData: storedExtData && extData,
    separatedSend: fromBit(row.separatedSend),
    tags: fromJson(row.tags),
    flag: row.flag,
    calendar: fromJson(row.calendar),
    sentStatus: row.sentStatus ?? undefined,
    isTimingSend: row.isTimingSend ?? undefined,
    revokeStatus: row.revokeStatus ?? undefined,
    confidentialityForSave: fromJson(row.confidentialityForSave),
    html: fromBit(row.html),
    ...confidentialOwner,
  };
  return readAs('Mail', mail) as CoreApiMail;
}

/** Parses `extendHeaders` or `extData`. NULL is an empty record; anything unreadable is nothing. */
export function parseRecordColumn(json: string | null): Record<string, unknown> | undefined {
  const parsed = json === null ? {} : fromJson<Record<string, unknown>>(json);
  // `fromJson` has already turned a JSON null into undefined, so 'object' means a record or an
  // array here. '[1]', '5' and broken JSON all give undefined, while a NULL column gives {}, so a
  // caller can tell no data from bad data.
  return typeof parsed === 'object' && !Array.isArray(parsed) ? parsed : undefined;
}

const toJson = (value: unknown) => (value == null ? null : JSON.stringify(value));
/**
 * An empty list and a missing one both give null, so neither counts as an attachment in the
 * conditions above.
 */
const toJsonUnlessEmpty = (list?: unknown[]) => (list?.length ? JSON.stringify(list) : null);
/**
 * Keeps three states apart: true is 1, false is 0 and unknown is NULL, which `fromBit` turns back
 * into undefined.
 */
const toBit = (value?: boolean) => (value == null ? null : Number(value));
const fromBit = (bit: number | null) => (bit === null ? undefined : bit === 1);

/**
 * Unreadable text and a JSON null give undefined, the same as a NULL column. `Value` is only
 * asserted, so the shape of the parsed data isn't checked here.
 */
function fromJson<Value>(json: string | null): Value | undefined {
  if (json === null) return undefined;
  const parsed = jsonParse(json);
  return parsed.isOk() ? ((parsed.value as Value | null) ?? undefined) : undefined;
}
