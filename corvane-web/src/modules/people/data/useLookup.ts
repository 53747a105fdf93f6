import type { BasicError, EitherResult } from 'corvane-err-utils';
import { useEffect, useState } from 'react';

/**
 * The result of `lookUp(id)`, never that of an earlier id. It counts as loading while either is
 * missing.
 */
export function useLookup<Id, Data>(
  lookUp: ((id: Id) => Promise<EitherResult<Data>>) | undefined,
  id: Id | undefined,
): { isLoading: boolean; data?: Data; error?: BasicError } {
  const [state, setState] = useState<{ lookUp: unknown; id: Id; result: EitherResult<Data> }>();
  useEffect(() => {
    if (!lookUp || id === undefined) return;
    let isCurrent = true;
    void lookUp(id).then((result) => isCurrent && setState({ lookUp, id, result }));
    return () => {
      isCurrent = false;
    };
  }, [lookUp, id]);
  if (!state || state.lookUp !== lookUp || state.id !== id) return { isLoading: true };
  const { result } = state;
  return result.isOk()
    ? { isLoading: false, data: result.value }
    : { isLoading: false, error: result.value };
}
