import { useRaceRequest } from 'corvane-component';
import { type BasicError, type EitherResult, ok } from 'corvane-err-utils';
import type { ImportantMailInfo } from 'corvane-request-routes';
import { useCallback, useEffect, useState } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

interface ImportantMailInfoState {
  isLoading: boolean;
  value?: ImportantMailInfo;
  error?: BasicError;
}

export function useImportantMailInfo() {
  const { mailSDK } = useCoreSDK();
  const [data, setData] = useState<ImportantMailInfoState>({ isLoading: false });

  const load = useRaceRequest({
    request: useCallback(() => {
      setData({ isLoading: true });
      return mailSDK.getImportantMailInfo();
    }, [mailSDK]),
    callback: useCallback((result: EitherResult<ImportantMailInfo>) => {
      const outcome = result.isOk() ? { value: result.value } : { error: result.value };
      setData({ isLoading: false, ...outcome });
    }, []),
  });
  const reload = useCallback(() => void load(undefined), [load]);
  useEffect(reload, [reload]);

  async function updateImportantMailInfo(value: ImportantMailInfo) {
    const result = await mailSDK.updateImportantMailInfo(value);
    if (result.isErr()) return result;
    setData((last) => ({ ...last, value }));
    return ok();
  }

  return { data, reload, updateImportantMailInfo };
}
