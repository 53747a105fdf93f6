/*
 * Turns the query of one mail list into MailQueryMailList requests, one for each page read. The
 * query is encoded once, when the source is built, and each read adds its own offset and length to
 * that result. An answer that is still wanted also decides which search source the list is pinned
 * to. Later reads send that source along and fail if the answer names another one, so one list
 * does not mix rows of two sources.
 */
import { type EitherResult, err, ok } from 'corvane-err-utils';
import { MailItemNameShowMode, NumericBoolean } from 'corvane-interface';
import { getUserTimeZone } from '../../../utils/userTimeZone.ts';
import { SystemFolderIds } from '../../constants/index.ts';
import type { MailListItem } from '../../records.ts';
import type { ListDeps } from '../core/ListModel.ts';
import type {
  OffsetListOptions,
  OffsetSource,
  PageRead,
  SourcePage,
} from '../core/OffsetSource.ts';
import { endAtEmptyPage } from '../core/readRows.ts';
import {
  encodeMailListQueryParams,
  getMailListAddressTerms,
  type MailListQueryParams,
} from '../query/index.ts';
import {
  type SearchResultFilterData,
  transformSearchResultFilterToData,
} from './searchResultFilter.ts';

export interface MailListExtra {
  displayQueryTime?: string;
  mailSearchResultMeta?: { source: string };
  searchResultFilter?: SearchResultFilterData;
}

export const getMailId = ({ mailId }: { mailId: string }) => mailId;

/** Requests the pages of one mail list, and keeps all pages of a search on one search source. */
export class MailListSource implements OffsetSource<MailListItem, MailListExtra> {
  readonly getItemId = getMailId;
  readonly #deps: ListDeps;
  /**
   * Keeps a failed encoding as well: an invalid query then fails at each read, before a request is
   * sent, and not in the constructor.
   */
  readonly #baseRequestParamsRes;
  #pinnedMailSearchResultMeta: MailListExtra['mailSearchResultMeta'];

  constructor(deps: ListDeps, params: MailListQueryParams, nameShowMode: MailItemNameShowMode) {
    this.#deps = deps;
    const addresses = getMailListAddressTerms(params);
    const showsSender = nameShowMode === MailItemNameShowMode.FROM;
    const encoded = encodeMailListQueryParams(params, () => getUserTimeZone(deps));
    this.#baseRequestParamsRes = encoded.applyOnOk((query) => ({
      query: JSON.stringify(query),
      showFrom: showsSender ? NumericBoolean.True : NumericBoolean.False,
      ...(addresses && { localMailSearchAddresses: addresses }),
    }));
  }

  get isPinned(): boolean {
    return this.#pinnedMailSearchResultMeta !== undefined;
  }

  async getPageData(
    read: PageRead,
  ): Promise<EitherResult<SourcePage<MailListItem, MailListExtra>>> {
    const base = this.#baseRequestParamsRes;
    if (base.isErr()) return base;
    // A read with selectSource goes out without the pin, so an answer from another source is
    // accepted and becomes the new pin.
    const pin = read.selectSource ? undefined : this.#pinnedMailSearchResultMeta;
    const response = await this.#deps.requestClient.request('MailQueryMailList', {
      ...base.value,
      offset: read.offset,
      length: read.size,
      ...(pin && { mailSearchSource: pin.source }),
      ...(read.waitForComplete && { waitForComplete: true }),
    });
    if (response.isErr()) return response;

    const { displayQueryTime, mailSearchResultMeta, searchResultFilter, ...page } = response.value;
    // An expired read still returns its rows but neither checks nor moves the pin. Otherwise a
    // late answer could replace the pin that a newer read has set.
    if (!read.isExpired?.()) {
      if (pin && mailSearchResultMeta?.source !== pin.source) {
        return err({ code: 'mail_search_source_changed', reason: 'Search page source changed' });
      }
      // If no pin was sent and the response names no source, the list stays unpinned.
      this.#pinnedMailSearchResultMeta = mailSearchResultMeta;
    }
    return ok({
      ...endAtEmptyPage(page),
      extra: {
        displayQueryTime,
        mailSearchResultMeta,
        searchResultFilter:
          searchResultFilter && transformSearchResultFilterToData(searchResultFilter),
      },
    });
  }
}

export function getMailListOptions(
  source: MailListSource,
  { folderId }: MailListQueryParams,
  pageSize: number,
): OffsetListOptions<MailListItem, MailListExtra> {
  // Drafts are left out of the new-mail count, although their list still reloads when one arrives.
  return { source, pageSize, initialExtra: {}, reportsNewMail: folderId !== SystemFolderIds.draft };
}
