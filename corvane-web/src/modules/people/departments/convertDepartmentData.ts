/*
 * Turns the flat department list into linked tree items and an index by id, both built from the
 * same objects. Meeting rooms are cut out of the root's children and returned apart, so a walk
 * down from the root misses them, while a lookup by id still finds them.
 */
import type { DepartmentData, RawDepartment } from 'corvane-request-routes';

export type DepartmentTreeItem = RawDepartment & { children: DepartmentTreeItem[] };

export interface ConvertedDepartmentData {
  rootDepartment?: DepartmentTreeItem;
  rootMeetingRoomDepartment?: DepartmentTreeItem;
  departmentMap?: ReadonlyMap<string, DepartmentTreeItem>;
  mailGroupNum?: number;
  accountNum?: number;
}

/** Links the organisation's departments into a tree, changing them in place. */
export function convertDepartmentData(data: DepartmentData | undefined): ConvertedDepartmentData {
  if (!data) return {};
  const items = data.departments as DepartmentTreeItem[];
  const departmentMap = new Map<string, DepartmentTreeItem>();
  // Every id is indexed before any linking, because a child may come before its parent in the
  // list.
  for (const item of items) {
    item.children = [];
    departmentMap.set(item.id, item);
  }
  for (const item of items) {
    if (item.parentId) departmentMap.get(item.parentId)?.children.push(item);
  }

  const rootDepartment = departmentMap.get(data.rootDepartmentId);
  if (rootDepartment) rootDepartment.parentId = '';
  else console.warn('convert department data error');
  const topLevel = rootDepartment?.children ?? [];
  const roomsIndex = topLevel.findIndex(({ accountHasResource }) => accountHasResource);
  // A negative index must not reach `splice`, which would then take out the last child.
  const [rootMeetingRoomDepartment] = roomsIndex < 0 ? [] : topLevel.splice(roomsIndex, 1);

  return {
    rootDepartment,
    rootMeetingRoomDepartment,
    departmentMap,
    mailGroupNum: data.usedMailGroupNum ?? 0,
    accountNum: data.usedAccountNum ?? 0,
  };
}
