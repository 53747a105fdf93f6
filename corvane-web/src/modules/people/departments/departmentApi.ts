/*
 * Offers the same three department lookups in two ways: one sends each to the SDK, the other
 * answers from the tree behind a visitor. Both accept the root symbol as well as an id, and pass
 * error results on to the caller.
 */
import type { Department, DepartmentChain, PeopleSDK } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import type { DepartmentTreeItem } from './convertDepartmentData.ts';
import { type DepartmentId, RootDepartmentIdSymbol } from './departmentId.ts';
import { type DepartmentTreeVisitor, departmentNotFound } from './departmentTreeVisitor.ts';

export interface DepartmentApi {
  getSubDepartmentList(id: DepartmentId): Promise<EitherResult<Department[]>>;
  getDepartmentInfo(id: DepartmentId): Promise<EitherResult<Department>>;
  getDepartmentChain(id: DepartmentId): Promise<EitherResult<DepartmentChain>>;
}

/** Fetches the organisation level by level. */
export function createGatewayDepartmentApi(peopleSDK: PeopleSDK): DepartmentApi {
  // Wraps an SDK lookup, which takes only string ids, so that the root symbol is first exchanged
  // for the real root id at the cost of one more request.
  const resolvingRoot =
    <Value>(lookUp: (id: string) => Promise<EitherResult<Value>>) =>
    async (id: DepartmentId) => {
      if (id !== RootDepartmentIdSymbol) return lookUp(id);
      const root = await peopleSDK.getRootDepartment();
      return root.isErr() ? root : lookUp(root.value.id);
    };
  return {
    getSubDepartmentList: resolvingRoot(peopleSDK.getSubDepartmentList),
    getDepartmentInfo: resolvingRoot(peopleSDK.getDepartmentInfo),
    getDepartmentChain: resolvingRoot(peopleSDK.getDepartmentChain),
  };
}

/**
 * Children are counted in the converted tree, so a root whose only child was the meeting-room
 * department reports no sub-departments.
 */
function toDepartment(item: DepartmentTreeItem): Department {
  const { id, name, parentId, children, mailGroupEmail: groupEmail, accountNum } = item;
  const hasSubDepartments = children.length > 0;
  return { id, name, parentId, hasSubDepartments, groupEmail, hasUsers: accountNum > 0 };
}

/** Reads from the whole organisation in memory. */
export function createVisitorDepartmentApi(
  { getDepartmentTreeItemById: getItem }: DepartmentTreeVisitor,
  peopleSDK: Pick<PeopleSDK, 'getRootDepartment'>,
): DepartmentApi {
  return {
    getSubDepartmentList: async (id) =>
      (await getItem(id)).applyOnOk(({ children }) => children.map(toDepartment)),
    getDepartmentInfo: async (id) => (await getItem(id)).applyOnOk(toDepartment),
    // Climbs by parent id and puts each ancestor in front, so for c below b the chain grows from
    // [c] to [b, c] to [root, b, c].
    async getDepartmentChain(departmentId) {
      const root = await peopleSDK.getRootDepartment();
      if (root.isErr()) return root;
      const chain: { id: string; name: string }[] = [];
      let next = departmentId;
      // An id already in the chain means that the parents loop. A parent id that is not in the map
      // ends the climb earlier, with the error from `getItem`.
      while (!chain.some(({ id }) => id === next)) {
        const item = await getItem(next);
        if (item.isErr()) return item;
        const { id, name, parentId } = item.value;
        chain.unshift({ id, name });
        if (id === root.value.id) return ok(chain);
        next = parentId;
      }
      return departmentNotFound('the parents of a department form a loop');
    },
  };
}
