import { type EitherResult, ok } from 'corvane-err-utils';
import { MailItemType } from 'corvane-interface';
import type { SortProperty } from 'corvane-request-routes';
import { type QueryExpression, startTimer } from 'corvane-utils';
import type { MailFolderIdUpdatePayload } from '../../../events/index.ts';
import type { MailMessage } from '../../records.ts';
import { type ListDeps, type ListLoadState, ListModel } from '../core/ListModel.ts';
import { reuseUnchangedRows } from '../core/reuseUnchangedRows.ts';
import { getMailId } from '../mails/MailListSource.ts';
import { pagesContainIds } from '../pages/pageProcessors.ts';
import type { PagesEdit } from '../pages/types.ts';
import { queryMailListKQL } from '../query/index.ts';
import { createMessageListeners, removeMessages } from './messageReducers.ts';
import { endCursor, nameUnavailableIndex, searchCacheMs, searchMails } from './searchMails.ts';

// `receivedDateTime` is the storage time, which is 1970 for some mails; lists show `sentDateTime`.
const $select =
  'tags,ccRecipients,sender,subject,summary,folderId,from,toRecipients,priority,hasAttachments,isRead,sentDateTime,isReplied,isForwarded,confidentialityForSave';
const maxReloadedPages = 10;

export interface QueryMailListParams {
  /** An expression, or the query string of an aggregation group. */
  query: QueryExpression | string;
  pageSize: number;
  sortProperties: SortProperty[];
}

export interface QueryMailListValue extends ListLoadState {
  mailList: readonly MailMessage[];
  hasMore: boolean;
  total?: number;
}

interface QueryPage {
  mailList: MailMessage[];
  nextCursor: string;
  total?: number;
}

/** The mails that match a query, such as one group of a sorted list. New mail does not enter it. */
export class QueryMailListReactiveModel extends ListModel<MailMessage, QueryMailListValue> {
  readonly #deps: ListDeps;
  readonly #params: QueryMailListParams;
  readonly #queryString: string;
  #nextCursor = '';
  /** A reload failed or was superseded, so the list may still show a moved mail. */
  #isStale = false;
  #cancelDelayedReload: (() => void) | undefined;

  constructor(deps: ListDeps, params: QueryMailListParams) {
    super({ initValue: { mailList: [], hasMore: true, isLoadingMore: false } });
    this.#deps = deps;
    this.#params = params;
    const { query } = params;
    this.#queryString =
      typeof query === 'string' ? query : queryMailListKQL.buildQueryString(query);
    this.startReactive(deps, {
      ...createMessageListeners(this.applyEdit),
      MailFolderIdUpdate: (event) => this.#mailFolderIdUpdateReducer(event),
    });
    void this.loadNextPage();
  }

  async loadNextPage({ isSilence = false }: { isSilence?: boolean } = {}): Promise<void> {
    if (!this.value.hasMore || this.value.isLoadingMore) return;
    if (!isSilence) this.publish({ isLoadingMore: true, loadingMoreError: undefined });
    await this.runLoad(
      async (isExpired, replay) => {
        const result = await this.loadPageData({ cursor: this.#nextCursor });
        if (isExpired()) return ok();
        if (result.isErr()) {
          this.publish({ isLoadingMore: false, loadingMoreError: result.value });
          return result;
        }
        this.#showRows([...this.value.mailList, ...replay(result.value.mailList)], result.value);
        if (this.#isStale) this.refreshUnlessHeld();
        return ok();
      },
      () => void this.loadNextPage({ isSilence: true }),
    );
  }

  /** A silent reload keeps the list and its cursor when it fails; an explicit one starts empty. */
  async reload({
    pages = 1,
    isSilence = false,
  }: {
    pages?: number;
    isSilence?: boolean;
  } = {}): Promise<void> {
    this.#isStale = isSilence;
    if (!isSilence) {
      this.#nextCursor = '';
      this.publish({
        mailList: [],
        hasMore: true,
        isLoadingMore: true,
        loadingMoreError: undefined,
      });
    }
    await this.runLoad(async (isExpired, replay) => {
      const result = await this.loadMultiPageData({ cursor: '', pages });
      if (isExpired()) return ok();
      if (result.isErr()) {
        this.publish({ isLoadingMore: false, loadingMoreError: result.value });
        return result;
      }
      this.#isStale = false;
      const rows = reuseUnchangedRows(
        this.value.mailList,
        replay(result.value.mailList),
        getMailId,
      );
      this.#showRows(rows, result.value);
      return ok();
    });
  }

  async loadMultiPageData({
    cursor,
    pages = 1,
  }: {
    cursor: string;
    pages?: number;
  }): Promise<EitherResult<QueryPage>> {
    const loaded: QueryPage = { mailList: [], nextCursor: cursor };
    for (let count = 0; count < pages && loaded.nextCursor !== endCursor; count++) {
      const result = await this.loadPageData({ cursor: loaded.nextCursor });
      if (result.isErr()) return result;
      loaded.mailList.push(...result.value.mailList);
      loaded.nextCursor = result.value.nextCursor;
      loaded.total = result.value.total ?? loaded.total;
    }
    return ok(loaded);
  }

  async loadPageData({ cursor }: { cursor: string }): Promise<EitherResult<QueryPage>> {
    const { pageSize: size, sortProperties } = this.#params;
    const request = { $select, query: this.#queryString, cursor, size, sortProperties };
    return nameUnavailableIndex(await searchMails(this.#deps, request)).applyOnOk(
      ({ rows, nextCursor, total }) => ({ mailList: rows, nextCursor, total }),
    );
  }

  override deactivate(): void {
    super.deactivate();
    this.#cancelDelayedReload?.();
  }

  protected override reloadSilently(): void {
    const loadedPages = Math.ceil(this.value.mailList.length / this.#params.pageSize);
    void this.reload({
      pages: Math.min(Math.max(loadedPages, 1), maxReloadedPages),
      isSilence: true,
    });
  }

  protected override editStoredPages(edit: PagesEdit<MailMessage>): void {
    const [mailList] = edit([this.value.mailList]);
    if (mailList !== this.value.mailList) this.publish({ mailList });
  }

  #showRows(mailList: readonly MailMessage[], { nextCursor, total }: QueryPage): void {
    this.#nextCursor = nextCursor;
    const isAtEnd = nextCursor === endCursor || (total !== undefined && total <= mailList.length);
    this.setValue({ mailList, total, hasMore: !isAtEnd, isLoadingMore: false });
  }

  #mailFolderIdUpdateReducer({ type, ids }: MailFolderIdUpdatePayload): void {
    if (type !== MailItemType.mail) return;
    this.editPendingRows(removeMessages(ids));
    if (!pagesContainIds([this.value.mailList], ids, getMailId)) return;
    this.#cancelDelayedReload?.();
    this.#cancelDelayedReload = startTimer(() => this.refreshUnlessHeld(), searchCacheMs);
  }
}
