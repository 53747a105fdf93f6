import { useCallback } from 'react';
import { useCoreSDK, useModel } from '#web/hooks/index.ts';

export interface Group {
  groupEmail: string;
  groupName: string;
}

export function useGroupInfo(groupEmail: string) {
  const { groupSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => groupSDK.getGroupInfoRM(groupEmail), [groupSDK, groupEmail]),
  );
  return { value, reload: () => model?.reload() };
}

export function useGroupAdministratorList(groupEmail: string) {
  const { groupSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => groupSDK.getGroupAdministratorListRM({ groupEmail }), [groupSDK, groupEmail]),
  );
  const { groupAdministratorList = [], isLoading = true, error } = value ?? {};
  return {
    groupAdministratorListReactiveValue: { groupAdministratorList, isLoading, error },
    reload: () => model?.reload(),
  };
}

export function useGroupMemberList(groupEmail: string) {
  const { groupSDK } = useCoreSDK();
  const { model, value } = useModel(
    useCallback(() => groupSDK.getGroupMemberListRM({ groupEmail }), [groupSDK, groupEmail]),
  );
  const { groupMemberList = [], isLoading = true, error } = value ?? {};
  const reload = model && (({ isSilence = true } = {}) => model.reload({ isSilence }));
  return { groupMemberList, isLoading, error, reload };
}
