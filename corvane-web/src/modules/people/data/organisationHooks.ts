import { useEffect } from 'react';
import { useCoreSDK, useFeatureSet } from '#web/hooks/index.ts';
import { type DepartmentId, toDeptIdString } from '../departments/departmentId.ts';
import { useDepartmentApi } from '../departments/useDepartmentApi.ts';
import { useSharedContactApi } from './listHooks.ts';
import { useLookup } from './useLookup.ts';

const none: readonly never[] = [];

export function useSubDepartmentList(departmentId: DepartmentId) {
  const { data, ...state } = useLookup(useDepartmentApi().getSubDepartmentList, departmentId);
  return { subDepartmentList: data ?? none, ...state };
}

export function useRootSharedFolderId(): string | undefined {
  return useLookup(useSharedContactApi().getRootSharedFolderId, true).data;
}

export function useSubSharedFolderList(folderId: string) {
  const { data, ...state } = useLookup(useSharedContactApi().getSubSharedFolderList, folderId);
  return { subSharedFolderList: data ?? none, ...state };
}

export function useSharedContactsFoldersChain(folderId: string | undefined) {
  const { getSharedContactFoldersChain } = useSharedContactApi();
  const { data, ...state } = useLookup(getSharedContactFoldersChain, folderId);
  return { foldersChain: data ?? none, ...state };
}

export function useSharedContactInfo(contactId: string) {
  return useLookup(useCoreSDK().peopleSDK.getSharedContactInfo, contactId);
}

/** Reports every department that is shown, even if the user has left before its name arrives. */
export function useReportDirectoryVisit(departmentId: DepartmentId): void {
  const { getDepartmentInfo } = useDepartmentApi();
  const { reportUserBehavior } = useFeatureSet();
  useEffect(() => {
    void getDepartmentInfo?.(departmentId).then((department) => {
      const name = department.isOk() ? department.value.name : '';
      const properties = { type: 'department', name, deptId: toDeptIdString(departmentId) };
      reportUserBehavior?.({ activity: 'CONTACT_VISITED', properties });
    });
  }, [departmentId, getDepartmentInfo, reportUserBehavior]);
}
