import { useCoreSDK } from '#web/hooks/index.ts';
import { LogType } from '#web/service/tracking/index.ts';

export function useRecordClick() {
  const { logSDK } = useCoreSDK();
  return (feature: { Click: string }, c1?: string) =>
    logSDK.record({ logKey: feature.Click, logType: LogType.Click, ...(c1 && { c1 }) });
}
