/*
 * Translates between a stored scope, which is bare user and department ids, and the choice a user
 * sees, which is a shape with named items. `loadScope` goes from ids to names; `getUids` goes from
 * email addresses back to uids, because a person item carries no uid. Both work on the directory
 * object from `useQueryUserAndDeptInfo` and return a failed lookup as their own result.
 */
import type { TemplateScope } from 'corvane-core-sdk';
import { type EitherResult, ok } from 'corvane-err-utils';
import { emailKey } from 'corvane-spec';
import { useMemo } from 'react';
import { useCoreSDK } from '#web/hooks/index.ts';

export type ScopeShape = 'everyone' | 'owner' | 'partial';

export type PermissionItem =
  | { type: 'person'; name: string; email: string }
  | { type: 'department'; name: string; id: string };

/**
 * Identifies an entry for React, for ticks and for spotting the current user. Addresses go through
 * `emailKey` so that they are compared in one common form.
 */
export const keyOf = (item: PermissionItem) =>
  item.type === 'person' ? emailKey(item.email) : item.id;

/**
 * Only a scope with exactly one id can be other than partial. Root department alone gives
 * `everyone`, the owner's uid alone gives `owner`; the owner plus one department makes two ids and
 * so `partial`, as does an empty scope.
 */
export function getScopeShape(scope: TemplateScope, ownerUid: string, rootId: string): ScopeShape {
  const { uids, deptIds } = scope;
  if (uids.length + deptIds.length !== 1) return 'partial';
  if (deptIds[0] === rootId) return 'everyone';
  return uids[0] === ownerUid ? 'owner' : 'partial';
}

/**
 * The object is kept for as long as `peopleSDK` stays the same, so callbacks that depend on it
 * don't change on each render.
 */
export function useQueryUserAndDeptInfo() {
  const { peopleSDK } = useCoreSDK();
  return useMemo(
    () => ({
      getUidsByEmails: peopleSDK.getPeopleDetailByEmails,
      getRootDepartmentId: () => peopleSDK.getRootDepartment(),
      getUserInfoByUids: async (uids: readonly string[]) =>
        (await peopleSDK.getAccountsByUids(uids)).applyOnOk(({ users }) =>
          users.map(({ id, email, name, avatar }) => ({
            id,
            email,
            name,
            avatar: avatar?.url ?? '',
          })),
        ),
      getDepartmentInfoByIds: async (ids: readonly string[]) =>
        (await peopleSDK.getDepartmentInfoByIds(ids)).applyOnOk(({ departments }) =>
          departments.map(({ id = '', name }) => ({ id, name })),
        ),
    }),
    [peopleSDK],
  );
}

type Directory = ReturnType<typeof useQueryUserAndDeptInfo>;

/** Resolves to the user ids, and to the email addresses that have none. */
export async function getUids({ getUidsByEmails }: Directory, emails: readonly string[]) {
  // An empty list is answered without a request.
  const entries = emails.length > 0 ? await getUidsByEmails(emails) : ok([]);
  return entries.applyOnOk((infos) => {
    // Both sides are looked up by `emailKey`, so an answer may spell an address differently from
    // the question. The results follow the order of `emails`, not that of the answer.
    const uidByEmail = new Map(infos.map(({ email, uid }) => [emailKey(email), uid]));
    const uidOf = (email: string) => uidByEmail.get(emailKey(email));
    return {
      uids: emails.flatMap((email) => uidOf(email) ?? []),
      unknownEmails: emails.filter((email) => !uidOf(email)),
    };
  });
}

/** Who may use a template, as the user picks it. */
export interface ScopeChoice {
  shape: ScopeShape;
  /** Without the current user. */
  items: PermissionItem[];
}

export interface LoadedScope extends ScopeChoice {
  /**
   * Kept from loading, so that saving as everyone needs no further lookup.
   */
  rootId: string;
}

/** A template that has no scope yet starts as everyone's. */
export async function loadScope(
  directory: Directory,
  scope: TemplateScope | undefined,
  ownEmail: string,
): Promise<EitherResult<LoadedScope>> {
  const [root, own] = await Promise.all([
    directory.getRootDepartmentId(),
    getUids(directory, [ownEmail]),
  ]);
  if (root.isErr()) return root;
  if (own.isErr()) return own;
  const rootId = root.value.id;
  const [ownUid = ''] = own.value.uids;
  const shape = scope ? getScopeShape(scope, ownUid, rootId) : 'everyone';
  // Everyone and owner need no names, so the second round of lookups is skipped.
  if (!scope || shape !== 'partial') return ok({ rootId, shape, items: [] });

  // The own uid is left out because items never hold the current user. A scope with the user, Mei
  // and Finance gives two items, Mei and Finance.
  const otherUids = scope.uids.filter((uid) => uid !== ownUid);
  const [users, departments] = await Promise.all([
    otherUids.length > 0 ? directory.getUserInfoByUids(otherUids) : ok([]),
    scope.deptIds.length > 0 ? directory.getDepartmentInfoByIds(scope.deptIds) : ok([]),
  ]);
  if (users.isErr()) return users;
  if (departments.isErr()) return departments;
  const items: PermissionItem[] = [
    ...users.value.map(({ name, email }) => ({ type: 'person' as const, name, email })),
    ...departments.value.map((department) => ({ type: 'department' as const, ...department })),
  ];
  return ok({ rootId, shape, items });
}
