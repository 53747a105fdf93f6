/*
 * Loads the mails or conversations of one query through one of two SDK models and returns the same
 * shape for both. A `pageSize` of 0 creates the scrolling model, a positive one the paged model,
 * and `skip` neither. The model's rows pass through `useRetainedMails`, which can add mail that
 * was just read, while the flags and counts come from the model's own value. Changing the page and
 * reloading both drop the retained rows before they call the model.
 */
import { useReactiveValue } from 'corvane-component';
import type {
  ContinuousListValue,
  MailListExtra,
  MailListQueryParams,
  PaginatedListValue,
} from 'corvane-core-sdk';
import type { MailItemNameShowMode } from 'corvane-interface';
import { useEffect, useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { scrollPageSize, storeLastFolderList } from './lastFolderList.ts';
import type { ListItem } from './listItems.ts';
import { useRetainedMails } from './useRetainedMails.ts';

const noItems: readonly ListItem[] = [];

export interface PageControl {
  hasInited: boolean;
  /** Counts from 1. */
  currentPageNumber: number;
  totalPages?: number;
  hasPrecisionTotalPages: boolean;
  hasNextPage: boolean;
  firstPage: () => void;
  prevPage: () => void;
  nextPage: () => void;
  lastPage?: () => void;
}

export type RegularList = ReturnType<typeof useRegularList>;

/** The ungrouped list of a query: endless with a `pageSize` of 0, otherwise in numbered pages. */
export function useRegularList({
  query,
  showsSessions,
  nameShowMode,
  pageSize,
  skip,
}: {
  query: MailListQueryParams;
  showsSessions: boolean;
  nameShowMode: MailItemNameShowMode;
  pageSize: number;
  skip: boolean;
}) {
  const { accountId, mailSDK } = useCoreSDK();
  // A change of any dependency creates a new model, so `query` has to keep its identity between
  // renders: an object built inline would start a new list on each one.
  const scrolling = useMemo(() => {
    if (skip || pageSize > 0) return undefined;
    return showsSessions
      ? mailSDK.getSessionListRMV2(query, scrollPageSize)
      : mailSDK.getMailListRMV2(query, scrollPageSize, nameShowMode);
  }, [mailSDK, query, showsSessions, nameShowMode, pageSize, skip]);
  const paged = useMemo(() => {
    if (skip || pageSize === 0) return undefined;
    return showsSessions
      ? mailSDK.getPaginationSessionListRM(query, pageSize)
      : mailSDK.getPaginationMailListRM(query, pageSize, nameShowMode);
  }, [mailSDK, query, showsSessions, nameShowMode, pageSize, skip]);

  // The hook keeps the last value of a model that is gone.
  const lastScrolled =
    useReactiveValue<ContinuousListValue<ListItem, MailListExtra>>(scrolling).value;
  const lastPaged = useReactiveValue<PaginatedListValue<ListItem, MailListExtra>>(paged).value;
  // Without the check for `scrolling`, the rows of the former list would still show after a switch
  // to numbered pages.
  const scrolled = scrolling && lastScrolled;
  const page = paged && lastPaged;
  const model = scrolling ?? paged;
  const value = scrolled ?? page;

  const pages = scrolled?.pages;
  const joined = useMemo(() => (pages ? noItems.concat(...pages) : noItems), [pages]);
  // Only a query that fixes `hasRead` loses rows when mail is read, so for other queries no list
  // is passed and nothing is retained. The model serves as the identity: a new one empties the
  // retained rows.
  const { items, release } = useRetainedMails(
    page?.currentPageData ?? joined,
    query.hasRead === undefined ? undefined : model,
  );

  const isEndless = scrolling !== undefined;
  useEffect(() => {
    storeLastFolderList(accountId, query, { isEndless, showsSessions, nameShowMode });
  }, [isEndless, accountId, query, showsSessions, nameShowMode]);

  // A list that failed, such as while offline, is cached with its error.
  useEffect(() => {
    // This runs when the model changes, not when its value does, so a failure while the list is
    // open isn't retried here.
    if (model?.value.loadingMoreError) void model.reload({ isSilence: true });
  }, [model]);

  function goTo(pageNumber: number) {
    // The model stays the same across pages, so without this the rows retained on one page would
    // be merged into the next.
    release();
    void paged?.goToPage(pageNumber);
  }
  const totalPages = page?.totalPages;
  const pageControl: PageControl | undefined = page && {
    hasInited: page.hasInited,
    currentPageNumber: page.currentPageNumber,
    totalPages,
    hasPrecisionTotalPages: page.total !== undefined,
    hasNextPage: page.hasMorePage,
    firstPage: () => goTo(1),
    prevPage: () => goTo(page.currentPageNumber - 1),
    nextPage: () => goTo(page.currentPageNumber + 1),
    lastPage: page.supportLastPage && totalPages ? () => goTo(totalPages) : undefined,
  };

  const error = value?.loadingMoreError;
  const hasMore = scrolled?.hasMore ?? false;
  const isPending = page ? page.isLoadingMore || !page.hasInited : hasMore;
  return {
    items,
    pageControl,
    error,
    total: value?.total,
    searchResultFilter: value?.searchResultFilter,
    isFromLocalIndex: value?.mailSearchResultMeta?.source === 'local',
    hasMore,
    isLoading: value?.isLoadingMore ?? false,
    /** Nothing can be shown yet. */
    isFirstLoad: items.length === 0 && !error && isPending,
    /** Whether `items` is everything that the query matches. */
    isComplete: page ? page.currentPageNumber === 1 && !page.hasMorePage : !hasMore,
    newMailCount: value?.newMailCount ?? 0,
    clearNewMailCount: () => model?.clearNewMailCount(),
    loadMore: () => scrolling?.enqueueNextPage(),
    async reload() {
      // A reload keeps the model, and with it the retained rows, so they have to be dropped here
      // for read mail to leave an unread list.
      release();
      await model?.reload();
    },
  };
}
