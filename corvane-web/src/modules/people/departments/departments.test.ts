/*
 * Checks the tree conversion, the lifetime of shared visitors, the loop check in department chains
 * and the line shown for a shared contact. Small organisations are built from rows and served by a
 * fake account, and fake timers stand in for the stale time.
 */
import { ok } from 'corvane-err-utils';
import type { RawDepartment } from 'corvane-request-routes';
import { afterEach, expect, it, vi } from 'vitest';
import { convertDepartmentData } from './convertDepartmentData.ts';
import { createVisitorDepartmentApi } from './departmentApi.ts';
import { getSharedContactDisplayInfo } from './departmentNames.ts';
import { cacheStaleTime, getDepartmentTreeVisitor } from './departmentTreeVisitor.ts';

afterEach(() => vi.useRealTimers());

/**
 * Each row's id doubles as its name. The root id is fixed, so a row called 'root' is needed for
 * the tree to have a root.
 */
function organisation(...rows: [id: string, parentId: string, accountHasResource?: boolean][]) {
  const departments = rows.map(
    ([id, parentId, accountHasResource]): RawDepartment => ({
      id,
      parentId,
      accountHasResource,
      name: id,
      accountNum: 0,
    }),
  );
  return { departments, rootDepartmentId: 'root' };
}

/**
 * Each call returns a new object, which counts as another account because visitors are keyed by
 * object identity.
 */
const account = (data = organisation(['root', ''])) => ({
  getAllDepartments: async () => ok(data),
});

it('takes only the first meeting-room department out of the tree, and leaves orphans outside it', () => {
  // Here 'a' comes before its parent, the root has a parent id that must be cleared, and both 'a'
  // and 'b' have resources though only 'a' may be taken out.
  const { rootDepartment, rootMeetingRoomDepartment, departmentMap } = convertDepartmentData(
    organisation(['a', 'root', true], ['root', 'x'], ['b', 'root', true], ['orphan', 'gone']),
  );
  expect(rootDepartment).toMatchObject({ parentId: '', children: [{ id: 'b' }] });
  expect(rootMeetingRoomDepartment?.id).toBe('a');
  expect([...(departmentMap?.keys() ?? [])]).toEqual(['a', 'root', 'b', 'orphan']);
});

it('shares a visitor within an account only, until it has been released for a while', () => {
  vi.useFakeTimers();
  const sdk = account();
  const first = getDepartmentTreeVisitor(sdk);
  const visitor = first.departmentTreeVisitor;
  expect(getDepartmentTreeVisitor(account()).departmentTreeVisitor).not.toBe(visitor);
  first.release();
  // The repeated release must change nothing, since its token is already gone.
  first.release();
  // One millisecond before the entry would be dropped, so the next call still finds it and cancels
  // the timer.
  vi.advanceTimersByTime(cacheStaleTime - 1);
  const second = getDepartmentTreeVisitor(sdk);
  // A timer left over from the first release would fire within this step and make the third
  // visitor a new one.
  vi.advanceTimersByTime(cacheStaleTime);
  const third = getDepartmentTreeVisitor(sdk);
  expect(third.departmentTreeVisitor).toBe(visitor);
  second.release();
  third.release();
  vi.advanceTimersByTime(cacheStaleTime);
  expect(getDepartmentTreeVisitor(sdk).departmentTreeVisitor).not.toBe(visitor);
});

it('ends a chain with an error when the parents form a loop', async () => {
  // From 'a' the climb goes to 'b' and back to 'a' without meeting the root, so the loop check has
  // to end it.
  const data = organisation(['root', ''], ['a', 'b'], ['b', 'a']);
  const { departmentTreeVisitor } = getDepartmentTreeVisitor(account(data));
  const root = { id: 'root', name: '', parentId: '', hasSubDepartments: false, hasUsers: false };
  const api = createVisitorDepartmentApi(departmentTreeVisitor, {
    getRootDepartment: async () => ok(root),
  });
  expect((await api.getDepartmentChain('a')).isErr()).toBe(true);
});

// Without an option, a department selects the company line and its absence the folder. A set
// option outranks the department, and 'COMPANY' without any details gives undefined instead of
// falling back to the folder.
it.each([
  [undefined, { department: 'Sales', companyName: 'Acme' }, 'Acme-Sales'],
  [undefined, { companyName: 'Acme' }, 'Folder'],
  ['GROUP', { department: 'Sales' }, 'Folder'],
  ['COMPANY', {}, undefined],
] as const)('describes a shared contact with option %s and %o', (detailOption, contact, line) => {
  const sharedContactsConfig = { detailOption };
  expect(
    getSharedContactDisplayInfo({ ...contact, sharedContactsConfig, folderPathInfo: 'Folder' }),
  ).toBe(line);
});
