import { useReactiveModelResource } from 'corvane-component';
import type { UserReportListReactiveModel } from 'corvane-core-sdk';
import type { UserActivity } from 'corvane-request-routes';
import { useCallback, useEffect } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useSettingsRequest } from '../useSettingsRequest.ts';

/** Starts a report on mount, and a new one whenever `create` changes. */
export function useReport<Row>(create: () => UserReportListReactiveModel<Row>) {
  const { resource, connectReactiveModel, disconnect } =
    useReactiveModelResource<UserReportListReactiveModel<Row>>();
  useEffect(() => {
    connectReactiveModel(() => ({ model: create() }));
    return disconnect;
  }, [create, connectReactiveModel, disconnect]);
  const { entries = [], isLoading = true, error } = resource?.value ?? {};
  return { entries, isLoading, error, loadMore: () => void resource?.model.loadMore() };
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
  const { data, error } = useSettingsRequest(
    useCallback(() => settingsSDK.batchGetLocationByIp(ip), [settingsSDK, ip]),
  );
  return { location: data?.region, isLoading: !data && !error, error };
}
