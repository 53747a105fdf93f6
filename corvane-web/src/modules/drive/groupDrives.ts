import { useReactiveValue } from 'corvane-component';
import type { Person } from 'corvane-spec';
import { useCoreSDK, useReloadWhenShown } from '#web/hooks/index.ts';

export type DriveGroups = readonly Person[];

export function useGroupList() {
  const model = useCoreSDK().groupSDK.getGroupListRM();
  useReloadWhenShown(model);
  return { groupListReactiveValue: useReactiveValue(model).value, reload: () => model.reload() };
}

export const getDriveGroupNameByGroupOwner = (owner: string, groupList: DriveGroups) =>
  groupList.find(({ email }) => email === owner)?.name;
