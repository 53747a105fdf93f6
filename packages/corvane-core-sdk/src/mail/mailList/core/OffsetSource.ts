import type { EitherResult } from 'corvane-err-utils';
import type { MailListPage } from 'corvane-request-routes';

export interface PageRead {
  offset: number;
  size: number;
  waitForComplete?: boolean;
  /** A stale response must not change which search source is pinned. */
  isExpired?: () => boolean;
  /** Ignores the pinned search source and pins the one that responds. */
  selectSource?: boolean;
}

/** `extra` holds the response fields that the model copies into its value. */
export type SourcePage<Item, Extra> = MailListPage<Item> & { extra: Extra };

/** Where an offset-paged list gets its rows from. */
export interface OffsetSource<Item, Extra> {
  getItemId(item: Item): string;
  getPageData(read: PageRead): Promise<EitherResult<SourcePage<Item, Extra>>>;
}

export interface OffsetListOptions<Item, Extra> {
  source: OffsetSource<Item, Extra>;
  pageSize: number;
  initialExtra: Extra;
  /** False for drafts: saving one is no news. */
  reportsNewMail: boolean;
}
