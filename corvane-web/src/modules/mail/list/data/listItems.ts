import type { IUserProfile, MailListItem, MailMessage, SessionListItem } from 'corvane-core-sdk';
import type { BasicError } from 'corvane-err-utils';
import { isSameEmail, personToProfile, toPerson } from 'corvane-spec';

/** What a mail row shows. */
export interface MailRowData extends MailListItem {
  cc?: IUserProfile[];
  isReplied?: boolean;
  isForwarded?: boolean;
  extData?: MailMessage['innerExtensions'];
  /** Set where the same mail can have several rows. */
  rowKey?: string;
}

export type SessionItemData = Omit<SessionListItem, 'session' | 'everyFolderCount'>;

export type ListItem = MailRowData | SessionItemData;

export const isMailRow = (item: ListItem): item is MailRowData => 'mailId' in item;

export const getItemId = (item: ListItem) => (isMailRow(item) ? item.mailId : item.id);

/** Tells the rows of a list apart. Elsewhere an item has one row, and its id is the key. */
export const getRowKey = (item: ListItem) =>
  (isMailRow(item) ? item.rowKey : undefined) ?? getItemId(item);

/** Of a mail below its expanded conversation. */
export const getMailRowKey = (sessionKey: string, mailId: string) => `${sessionKey} ${mailId}`;

/** A mail of a grouped list. */
export type MailItemData = ReturnType<typeof transformMailMessageToMailItemData>;

export interface ListGroup<Item> {
  key: string;
  label: string;
  items: readonly Item[];
  total?: number;
  hasMore: boolean;
  isLoadingMore: boolean;
  loadingMoreError?: BasicError;
  collapsed: boolean;
  /** The user has expanded it, so it keeps its header while it loads. */
  isOpened?: boolean;
}

export function transformMailMessageToMailItemData(message: MailMessage) {
  return {
    id: message.id,
    mailId: message.mailId,
    folderId: message.folderId ?? '',
    subject: message.subject ?? '',
    summary: message.summary?.trim() ?? '',
    from: message.from,
    to: message.toRecipients,
    cc: message.ccRecipients,
    sentTime: Date.parse(message.sentDateTime ?? '') || 0,
    isRead: message.isRead ?? false,
    highPriority: message.priority === 'PRY_HIGH',
    hasAttachments: message.hasAttachments ?? false,
    tagList: message.tags ?? [],
    isReplied: message.isReplied ?? false,
    isForwarded: message.isForwarded ?? false,
    extData: message.innerExtensions,
    confidentialityForSave: message.confidentialityForSave,
  };
}

export function transformSessionListItemToSessionItemData(item: SessionListItem): SessionItemData {
  return {
    id: item.id,
    subject: item.subject ?? '',
    summary: item.summary?.trim() ?? '',
    endToEndEncrypted: item.endToEndEncrypted,
    from: item.from ?? [],
    timestamp: item.timestamp ?? 0,
    totalCount: item.totalCount ?? 0,
    read: item.read ?? false,
    tagList: item.tagList ?? [],
    hasAttach: item.hasAttach ?? false,
    highPriority: item.highPriority ?? false,
    status: item.status,
    clientExtraInfo: item.clientExtraInfo,
  };
}

export const convertRecipientToIUserProfile = (recipient: MailMessage['from']): IUserProfile =>
  personToProfile(toPerson(recipient ?? {}));

function toMailRowData({ sentTime, isRead, hasAttachments, ...mail }: MailItemData): MailRowData {
  return {
    ...mail,
    clientExtraInfo: {},
    timestamp: sentTime,
    read: isRead,
    hasAttach: hasAttachments,
    from: convertRecipientToIUserProfile(mail.from),
    to: mail.to?.map(convertRecipientToIUserProfile),
    cc: mail.cc?.map(convertRecipientToIUserProfile),
  };
}

/** Rows are memoised by identity, so an unchanged record must convert to the same object. */
export function convertOnce<Source extends object, Row>(convert: (source: Source) => Row) {
  const rows = new WeakMap<Source, Row>();
  return (source: Source): Row => {
    let row = rows.get(source);
    if (!row) {
      row = convert(source);
      rows.set(source, row);
    }
    return row;
  };
}

export const messageToRow = convertOnce((message: MailMessage) =>
  toMailRowData(transformMailMessageToMailItemData(message)),
);

export const sessionToRow = convertOnce(transformSessionListItemToSessionItemData);

/** Mail to several people is listed under each of them, and its row there names that person. */
export function createRecipientRow(email: string) {
  const isNamed = (person: IUserProfile) => isSameEmail(person.email, email);
  return convertOnce((message: MailMessage): MailRowData => {
    const row = messageToRow(message);
    const to = row.to?.toSorted((a, b) => Number(isNamed(b)) - Number(isNamed(a)));
    return { ...row, to, rowKey: `${row.mailId}:${email}` };
  });
}

export const getReceivedTime = convertOnce(
  (message: MailMessage) => Date.parse(message.receivedDateTime ?? '') || 0,
);
