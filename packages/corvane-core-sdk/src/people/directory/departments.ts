import { type EitherResult, ok } from 'corvane-err-utils';
import type { RPCDepartment } from 'corvane-request-routes';
import { createLRUCachePromiseFn } from 'corvane-utils';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { collectPages } from '../collectPages.ts';
import { CacheMaxLength, MaxCacheAge } from '../lookupCache.ts';

type Deps = Pick<SdkDeps, 'requestClient'>;

const DefaultPageSize = 100;
const MaxPage = 100;
const DepartmentSelectFields = 'hasSubDepartments,hasUsers,email';

export interface Department {
  id: string;
  name: string;
  /** Empty for the root. */
  parentId: string;
  hasSubDepartments: boolean;
  /** The email address of the department's mail group. */
  groupEmail?: string;
  hasUsers: boolean;
}

function convertRPCDepartmentToDepartment(department: RPCDepartment): Department {
  const { id, name, parentId = '', hasSubDepartments = false, hasUsers = false } = department;
  return { id, name, parentId, hasSubDepartments, hasUsers, groupEmail: department.email };
}

export function getRootDepartmentFnGenerator({ requestClient }: Deps) {
  return createLRUCachePromiseFn({
    async promiseFn() {
      const params = { $select: DepartmentSelectFields };
      const response = await requestClient.request('DirectoryGetRootDepartment', params);
      return response.applyOnOk(convertRPCDepartmentToDepartment);
    },
    calcCacheKeyFn: () => 'root',
    config: { maxSize: 1, maxAgeMs: MaxCacheAge },
  });
}

/** The whole organisation in one response, for services without the department gateway. */
export function getAllDepartments({ requestClient }: Deps) {
  return requestClient.request('DirectoryGetAllDepartments', {});
}

export async function getDepartmentInfoByIds({ requestClient }: Deps, ids: readonly string[]) {
  const response = await requestClient.request('DirectoryGetDepartments', { ids: [...ids] });
  return response.applyOnOk(({ departments = [] }) => ({ departments }));
}

export async function getSubDepartmentPage(
  { requestClient }: Deps,
  { departmentId, limit, offset }: { departmentId: string; limit: number; offset: number },
) {
  const page = { id: departmentId, limit, offset, $select: DepartmentSelectFields };
  const response = await requestClient.request('DirectoryGetSubDepartmentList', page);
  return response.applyOnOk(({ departments = [], total = 0 }) => ({
    total,
    departments: departments.map(convertRPCDepartmentToDepartment),
  }));
}

export function getSubDepartmentList(deps: Deps, departmentId: string) {
  return collectPages(async (offset) => {
    const page = await getSubDepartmentPage(deps, { departmentId, limit: DefaultPageSize, offset });
    return page.applyOnOk(({ departments, total }) => ({ entries: departments, total }));
  }, MaxPage);
}

export function getDepartmentInfoFnGenerator({ requestClient }: Deps) {
  return createLRUCachePromiseFn({
    async promiseFn(id: string) {
      const params = { id, $select: DepartmentSelectFields };
      const response = await requestClient.request('DirectoryGetDepartment', params);
      return response.applyOnOk(convertRPCDepartmentToDepartment);
    },
    calcCacheKeyFn: (id) => id,
    config: { maxSize: CacheMaxLength, maxAgeMs: MaxCacheAge },
  });
}

/** The function resolves to no department if the organisation has no meeting rooms. */
export function getRootMeetingRoomDepartmentFnGenerator({ requestClient }: Deps) {
  return createLRUCachePromiseFn({
    async promiseFn(): Promise<EitherResult<Department | undefined>> {
      const response = await requestClient.request('DirectoryGetRootMeetingRoomDepartment', {});
      if (response.isErr() && response.value.code === 'rpc:department.notFound') return ok();
      return response.applyOnOk(convertRPCDepartmentToDepartment);
    },
    calcCacheKeyFn: () => 'main',
    config: { maxSize: 1, maxAgeMs: 3_600_000 },
  });
}
