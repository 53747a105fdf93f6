/*
 * Feeds the log tables: useReport and useOperationLog bring a report model into the shape LogTable
 * expects, and useIpLocation looks up the place of one address.
 */
import type { UserReportListReactiveModel } from 'corvane-core-sdk';
import type { UserActivity } from 'corvane-request-routes';
import { useCallback } from 'react';
import { useAsyncResult, useCoreSDK, useModel } from '#web/hooks/index.ts';

/** Starts a report on mount, and a new one whenever `create` changes. */
export function useReport<Row>(create: () => UserReportListReactiveModel<Row>) {
  const { model, value } = useModel(create);
  // Before the model has a value, the defaults describe an empty list that is still loading, so
  // the table doesn't claim that the log is empty.
  const { entries = [], isLoading = true, error } = value ?? {};
  return { entries, isLoading, error, loadMore: () => void model?.loadMore() };
}

/** `activities` must keep its identity between renders. */
export function useOperationLog(activities: readonly UserActivity[]) {
  const { settingsSDK } = useCoreSDK();
  return useReport(
    useCallback(() => settingsSDK.getOperationLogRm({ activities }), [settingsSDK, activities]),
  );
}

export function useIpLocation({ ip }: { ip: string }) {
  const { settingsSDK } = useCoreSDK();
  const { data, isLoading, error } = useAsyncResult(
    useCallback(() => settingsSDK.batchGetLocationByIp(ip), [settingsSDK, ip]),
  );
  return { location: data?.region, isLoading, error };
}
