import type { EitherResult } from 'corvane-err-utils';
import type { Person } from 'corvane-spec';
import type { SafeTimeZoneInfo } from 'corvane-utils';

export interface PstFolder {
  id: string;
  /** May name a folder that is not listed; this one is then a top folder. */
  parentId: string | null;
  name: string;
  total?: number;
  unread: number;
}

export interface PstMailListItem {
  id: string;
  mailId: string;
  folderId: string;
  subject: string;
  /** ISO 8601, or empty. */
  sentDateTime: string;
  /** What the list is sorted by. */
  receivedDateTime: string;
  /** The beginning of the plain-text body. */
  summary: string;
  from: Person;
  hasAttachments: boolean;
  isRead: boolean;
}

export type PstAttachment = { fileName: string; size: number; mimeType: string } & (
  | { kind: 'binary' /** Serves the content, as for the attachments of an account. */; uri: string }
  | { kind: 'webReference'; url: string }
);

export interface PstMailDetail {
  mailId: string;
  folderId: string;
  subject: string;
  from: Person;
  sender: Person;
  toRecipients: Person[];
  ccRecipients: Person[];
  bccRecipients: Person[];
  replyTo: Person[];
  sentDateTime?: string;
  body: { bodyHtml?: string; bodyText?: string };
  attachments: PstAttachment[];
}

/** January is 1. */
type CalendarDate = { y: number; m: number; d: number };

export interface PstMailListQuery {
  /** All folders when absent. */
  folderId?: string;
  keyword?: string;
  isRead?: boolean;
  hasAttachments?: boolean;
  /** Newest first by default. */
  order?: 'asc' | 'desc';
  /** A number of days up to today such as "30D", or two dates. Applies only with `timeZone`. */
  dateRange?: string | { start: CalendarDate; end: CalendarDate };
  timeZone?: SafeTimeZoneInfo;
}

export interface PstMailListRequest extends PstMailListQuery {
  accountId: string;
  /** The last item of the previous page. */
  after?: Pick<PstMailListItem, 'id' | 'receivedDateTime'>;
  length?: number;
}

export interface PstMailListPage {
  mailList: PstMailListItem[];
  hasMore: boolean;
}

export interface PstRequests {
  PSTMailboxGetMailFolderList: { parameters: { accountId: string }; response: PstFolder[] };
  PSTMailboxQueryMailList: { parameters: PstMailListRequest; response: PstMailListPage };
  PSTMailboxGetMailDetail: {
    parameters: { accountId: string; mailId: string };
    response: PstMailDetail;
  };
  /** The content of an attachment, named by its `uri`. */
  PSTMailboxGetAttachment: {
    parameters: { accountId: string; uri: string };
    response: Uint8Array<ArrayBuffer>;
  };
}

export type PstRequestKey = keyof PstRequests;

/** Reads imported mailboxes. These requests never reach the service. */
export interface PstRequestClient {
  request<Key extends PstRequestKey>(
    key: Key,
    parameters: PstRequests[Key]['parameters'],
  ): Promise<EitherResult<PstRequests[Key]['response']>>;
}

export interface PstMailboxDeps {
  accountId: string;
  requestClient: PstRequestClient;
}
