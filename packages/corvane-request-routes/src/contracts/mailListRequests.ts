import type { NumericBoolean } from 'corvane-interface';
import type {
  AttachmentEntry,
  IUserProfile,
  MailListItem,
  MailPerson,
  SessionListItem,
} from '../records/mailRecords.ts';

/** Listing, searching and aggregating mails, conversations and attachments. */
export interface MailListRequests {
  MailQueryMailList(
    parameters: OffsetPage & {
      showFrom?: NumericBoolean;
      /** Pins the search source, so that all pages of a search come from the same one. */
      mailSearchSource?: string;
      localMailSearchAddresses?: MailAddressTerms;
    },
  ): MailListPage<MailListItem> & {
    searchResultFilter?: SearchResultFilter;
    displayQueryTime?: string;
    mailSearchResultMeta?: { source: string };
  };
  MailQuerySessionList(parameters: OffsetPage): MailListPage<SessionListItem>;
  MailQueryListIds(parameters: {
    /** An `EncodedListQuery` as JSON. */
    query: string;
    /** True for conversations. */
    session: NumericBoolean;
    hasRead?: NumericBoolean;
    offset: number;
  }): { dataList?: { id: string }[]; total: number; nextOffset?: number };
  MailQuerySessionIds(parameters: { query: EncodedListQuery; cursor: string; size: number }): {
    conversations?: { id: string }[];
    /** Absent on the last page. */
    nextCursor?: string;
  };
  MailQueryMailListV2(
    parameters: SearchPage & { sortProperties?: SortProperty[] },
  ): SearchResponse & { messages?: MailMessage[] };
  AttachmentQueryAttachmentList(
    parameters: SearchPage,
  ): SearchResponse & { attachments?: FoundAttachment[] };
  MailListFolderMessages(parameters: FolderPage): CursorResponse & { messages?: MailMessage[] };
  MailListConversations(
    parameters: FolderPage,
  ): CursorResponse & { conversations?: ConversationItem[] };
}

/** What the web-mail server sends for its lists: encoded summaries, and no `hasMore`. */
export type MailListBodies = {
  MailQueryMailList: EncodedListPage<MailListItem> & { searchResultFilter?: SearchResultFilter };
  MailQuerySessionList: EncodedListPage<SessionListItem>;
};

export interface EncodedListPage<Item> {
  dataList: (Omit<Item, 'summary'> & { encSummary: string })[];
  total: number;
}

/** What a web-mail list shows. An absent field does not narrow it. */
export interface EncodedListQuery {
  folderId?: string;
  tagId?: string;
  flagId?: string;
  hasRead?: boolean;
  /** Leaves out deleted mail, spam, drafts and advertising. */
  effectiveFolderOnly?: boolean;
  keyword?: string;
  /** A sum of `SearchKeywordFieldValue` bits. */
  keywordFields?: number;
  /** Each term matches any part of a name or an email address; one match is enough. */
  fromEmails?: string[];
  toEmails?: string[];
  /** Correspondents, whether they sent or received the mail. */
  chatEmails?: string[];
  hasAttachment?: boolean;
  /** Epoch milliseconds, inclusive. */
  startTime?: number;
  /** Epoch milliseconds, exclusive. */
  endTime?: number;
  /** Set for searches; their responses include `searchResultFilter`. */
  advancedSearch?: boolean;
}

/** Sender and recipient terms that are searched as free text. */
export interface MailAddressTerms {
  fromStrings?: string[];
  toStrings?: string[];
}

export type OffsetPage = {
  /** An `EncodedListQuery` as JSON. */
  query: string;
  offset: number;
  length: number;
  /** Respond only once the local cache has the whole page. */
  waitForComplete?: boolean;
};

export interface MailListPage<Item> {
  dataList: Item[];
  /** Absent when the desktop serves the page from its cache. */
  total?: number;
  hasMore: boolean;
  /** More items belong to this page and are still being synchronised. */
  pageIncomplete?: boolean;
}

export interface FilterBucket<Value> {
  value: Value;
  count: number;
}

/** How the results of a search are distributed, for narrowing it further. */
export interface SearchResultFilter {
  from?: FilterBucket<IUserProfile>[];
  folder?: (FilterBucket<string> & { name?: string })[];
  hasAttach?: FilterBucket<NumericBoolean>[];
  read?: FilterBucket<NumericBoolean>[];
}

export type SearchPage = {
  /** Comma-separated fields of `MailMessage`. */
  $select?: string;
  /** In the Keyword Query Language. */
  query: string;
  /** Empty for the first page. */
  cursor: string;
  size: number;
  aggregations?: AggregationOption[];
};

export interface SearchResponse {
  /** "$" when no page follows. */
  nextCursor?: string;
  total?: number;
  aggregations?: Aggregation[];
}

export interface SortProperty {
  field: string;
  isDescending: boolean;
}

/** Half-open. Dates are ISO strings or epoch milliseconds, sizes are byte counts. */
export interface BucketRange {
  from?: string | number;
  to?: string | number;
}

export interface AggregationOption {
  /** "date" and "size" take ranges; "subject", "fromEmail", "toEmail" and "folderId" do not. */
  field: string;
  /** The maximum number of buckets; 0 for no limit. */
  size: number;
  bucketDefinition?: {
    isDescending?: boolean;
    ranges?: BucketRange[];
    sortBy?: 'keyAsString' | 'labelAsString' | 'count';
  };
}

export interface Aggregation {
  field: string;
  buckets?: AggregationBucket[];
}

export interface AggregationBucket {
  key?: string;
  label?: string;
  count?: number;
  /** The requested range, unchanged. */
  range?: BucketRange;
}

/** One page of a folder, as the API gateway lists it. */
export type FolderPage = {
  folderId: string;
  /** At most 100. */
  size: number;
  $select?: string;
  /** The previous page's `nextCursor`. */
  cursor?: string;
  startTime?: string | number;
  endTime?: string | number;
  isAscending?: boolean;
};

export interface CursorResponse {
  nextCursor?: string;
  hasMore?: boolean;
}

/** A mail as the API gateway lists it. `$select` decides which optional fields are filled. */
export interface MailMessage {
  /** The stable id. */
  id: string;
  mailId: string;
  sessionId?: string;
  folderId?: string;
  subject?: string;
  summary?: string;
  from?: MailPerson;
  sender?: MailPerson;
  toRecipients?: MailPerson[];
  ccRecipients?: MailPerson[];
  bccRecipients?: MailPerson[];
  sentDateTime?: string;
  receivedDateTime?: string;
  isRead?: boolean;
  /** "PRY_HIGH" marks high priority. */
  priority?: string;
  hasAttachments?: boolean;
  tags?: string[];
  isReplied?: boolean;
  isForwarded?: boolean;
  /** The service's private headers. */
  innerExtensions?: Readonly<Record<string, string>>;
  /** Present for confidential mail. */
  confidentialityForSave?: MailListItem['confidentialityForSave'];
}

/** A conversation as the API gateway lists it. */
export interface ConversationItem {
  id?: string;
  subject?: string;
  summary?: string;
  lastModifiedDateTime?: string;
  messageCount?: number;
  tags?: string[];
  senders?: Partial<MailPerson>[];
  isRead?: boolean;
  priority?: string;
  flag?: string;
  hasAttachments?: boolean;
}

/** A result of the attachment search, with the selected fields of its mail. */
export interface FoundAttachment extends AttachmentEntry {
  type?: 'normal' | 'big';
  /** For a big attachment. */
  expiresInSeconds?: number;
  neverExpires?: boolean;
  message: MailMessage;
}
