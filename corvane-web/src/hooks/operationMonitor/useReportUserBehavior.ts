import { useCallback } from 'react';
import { useCoreSDK } from '../host/coreSDK.tsx';

export function useReportUserBehavior() {
  const { requestClient } = useCoreSDK();
  return useCallback(
    (behavior: { activity: string; properties?: object }) =>
      requestClient.request('ReportUserBehavior', behavior),
    [requestClient],
  );
}
