/*
 * Keeps one loaded organisation tree per SDK object and tracks who is using it. Lookups wait for
 * the shared load and then pick an item by id or the root. Each call of `getDepartmentTreeVisitor`
 * adds a holder that its `release` removes, and the last release starts the timer that drops the
 * entry.
 */
import type { PeopleSDK } from 'corvane-core-sdk';
import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import {
  type ConvertedDepartmentData,
  convertDepartmentData,
  type DepartmentTreeItem,
} from './convertDepartmentData.ts';
import { type DepartmentId, RootDepartmentIdSymbol, toDeptIdString } from './departmentId.ts';

export const cacheStaleTime = 5 * 60_000;

type Source = Pick<PeopleSDK, 'getAllDepartments'>;
export type DepartmentTreeVisitor = ReturnType<typeof createDepartmentTreeVisitor>;

export function departmentNotFound(reason: string) {
  return err({ code: GlobalErrCode.PEOPLE_DEPARTMENT_NOT_FOUND, reason });
}

/** Loads the whole organisation on first use, and again only after a failure. */
function createDepartmentTreeVisitor(source: Source) {
  // Holds the promise rather than its result, so lookups made while the request is running share
  // it.
  let loading: Promise<EitherResult<ConvertedDepartmentData>> | undefined;

  async function load() {
    const data = (await source.getAllDepartments()).applyOnOk(convertDepartmentData);
    // Lookups already waiting still get this error; the next one starts a new request.
    if (data.isErr()) loading = undefined;
    return data;
  }

  return {
    async getDepartmentTreeItemById(id: DepartmentId): Promise<EitherResult<DepartmentTreeItem>> {
      loading ??= load();
      const data = await loading;
      if (data.isErr()) return data;
      const { rootDepartment, departmentMap } = data.value;
      const item = id === RootDepartmentIdSymbol ? rootDepartment : departmentMap?.get(id);
      return item ? ok(item) : departmentNotFound(`department ${toDeptIdString(id)} not found`);
    },
  };
}

interface Entry {
  departmentTreeVisitor: DepartmentTreeVisitor;
  /**
   * Holds a token per call instead of a count, so releasing the same one twice cannot take away
   * another holder's claim.
   */
  holders: Set<symbol>;
  releaseTimer?: ReturnType<typeof setTimeout>;
}

/** One entry per account: a page can hold accounts of several organisations. */
const entries = new WeakMap<Source, Entry>();

/** Shares an account's visitor, and keeps it for `cacheStaleTime` after its last release. */
export function getDepartmentTreeVisitor(peopleSDK: Source) {
  const entry = entries.get(peopleSDK) ?? {
    departmentTreeVisitor: createDepartmentTreeVisitor(peopleSDK),
    holders: new Set<symbol>(),
  };
  entries.set(peopleSDK, entry);
  // Without this, a timer started by an earlier release would drop the entry while the new holder
  // uses it.
  clearTimeout(entry.releaseTimer);
  const token = Symbol('holder');
  entry.holders.add(token);

  function release(): void {
    if (!entry.holders.delete(token) || entry.holders.size > 0) return;
    entry.releaseTimer = setTimeout(() => entries.delete(peopleSDK), cacheStaleTime);
  }
  return { departmentTreeVisitor: entry.departmentTreeVisitor, release };
}
