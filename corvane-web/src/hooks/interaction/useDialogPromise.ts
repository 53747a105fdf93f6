import { useCallback, useEffect, useRef, useState } from 'react';

/**
 * Holds the parameters of one open dialog. Its promise always resolves: to `cancelled(params)` if
 * another dialog replaces it or the owner unmounts.
 */
export function useDialogPromise<Params, Outcome>(cancelled: (params: Params) => Outcome) {
  const [dialog, setDialog] = useState<{
    key: number;
    params: Params;
    finish: (outcome: Outcome) => void;
  }>();
  const cancelOpenDialog = useRef<() => void>(undefined);
  useEffect(() => () => cancelOpenDialog.current?.(), []);

  const open = useCallback(
    (params: Params) => {
      const { promise, resolve } = Promise.withResolvers<Outcome>();
      cancelOpenDialog.current?.();
      cancelOpenDialog.current = () => resolve(cancelled(params));
      function finish(outcome: Outcome) {
        resolve(outcome);
        setDialog(undefined);
      }
      setDialog((last) => ({ key: (last?.key ?? 0) + 1, params, finish }));
      return promise;
    },
    [cancelled],
  );
  return { dialog, open };
}
