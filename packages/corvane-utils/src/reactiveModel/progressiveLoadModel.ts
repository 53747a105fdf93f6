import type { BasicError, EitherResult } from 'corvane-err-utils';

export interface ProgressiveLoadState<T> {
  isLoading: boolean;
  hasMore: boolean;
  list: readonly T[];
  error?: BasicError;
}

export interface ProgressiveLoadOptions<T, Cursor> {
  fetchOnce: (
    cursor: Cursor,
  ) => Promise<EitherResult<{ list: readonly T[]; hasMore: boolean; nextCursor: Cursor }>>;
  initCursor: Cursor;
  /** Called with each new state. */
  onUpdate: (state: ProgressiveLoadState<T>) => void;
  /** How many items one load should bring at least. */
  targetLoadSize: number;
}

/**
 * Loads a list in steps of a wanted size, however small the pages of the service are. This client's
 * lists extend `PagedListReactiveModel` of the core SDK.
 */
export function getProgressiveLoadModel<T, Cursor>({
  fetchOnce,
  initCursor,
  onUpdate,
  targetLoadSize,
}: ProgressiveLoadOptions<T, Cursor>): { load: () => void; deactivate: () => void } {
  let state: ProgressiveLoadState<T> = { isLoading: false, hasMore: true, list: [] };
  let cursor = initCursor;
  let isActive = true;

  function update(next: ProgressiveLoadState<T>) {
    state = next;
    onUpdate(next);
  }

  async function fetchPages(wantedCount: number) {
    const result = await fetchOnce(cursor);
    if (!isActive) return;
    if (result.isErr()) {
      update({ ...state, isLoading: false, error: result.value });
      return;
    }
    const { list, hasMore, nextCursor } = result.value;
    const missingCount = wantedCount - list.length;
    const isLoading = hasMore && missingCount > 0;
    cursor = nextCursor;
    update({ isLoading, hasMore, list: [...state.list, ...list] });
    if (isLoading) void fetchPages(missingCount);
  }

  return {
    load() {
      if (!isActive || state.isLoading || !state.hasMore) return;
      update({ ...state, isLoading: true });
      void fetchPages(targetLoadSize);
    },
    deactivate() {
      isActive = false;
    },
  };
}
