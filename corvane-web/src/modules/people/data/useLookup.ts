import type { EitherResult } from 'corvane-err-utils';
import { useMemo } from 'react';
import { useAsyncResult } from '#web/hooks/index.ts';

/** The result of `lookUp(id)`. It counts as loading while either is missing. */
export function useLookup<Id, Data>(
  lookUp: ((id: Id) => Promise<EitherResult<Data>>) | undefined,
  id: Id | undefined,
) {
  const job = useMemo(
    () => (lookUp && id !== undefined ? () => lookUp(id) : undefined),
    [lookUp, id],
  );
  return useAsyncResult(job);
}
