/*
 * Keeps the page number, the loaded data and the last error of a list that is fetched by offset. A
 * load sets the page number at once and sends its request through the race, whose callback records
 * either an error or new data. After a failure the earlier data stays next to the error.
 */
import { useRaceRequest, useRunningFn } from 'corvane-component';
import type { BasicError, EitherResult } from 'corvane-err-utils';
import { useCallback, useState } from 'react';

/** Loads one page at a time; of overlapping loads, the one started last is shown. */
export function useOffsetBasedPagination<Data>({
  loadPage,
  pageSize,
}: {
  loadPage: (page: { offset: number }) => Promise<EitherResult<Data>>;
  pageSize: number;
}) {
  const [currentPage, setCurrentPage] = useState(1);
  const [data, updateData] = useState<Data>();
  const [loadError, setLoadError] = useState<BasicError>();
  const [isLoading, request] = useRunningFn(loadPage);
  const callback = useCallback((result: EitherResult<Data>) => {
    setLoadError(result.isErr() ? result.value : undefined);
    if (result.isOk()) updateData(result.value);
  }, []);
  const race = useRaceRequest({ request, callback });

  const load = useCallback(
    (page: number) => {
      setCurrentPage(page);
      // Pages count from 1 but offsets from 0: with a page size of 20, page 3 asks for offset 40.
      return race({ offset: (page - 1) * pageSize });
    },
    [race, pageSize],
  );

  return {
    currentPage,
    data,
    updateData,
    loadError,
    isLoading,
    jumpToPage: (page: number) => void load(page),
    reloadCurrentPage: () => load(currentPage),
    reload: useCallback(() => load(1), [load]),
  };
}
