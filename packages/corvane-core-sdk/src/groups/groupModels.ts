import type { IUserProfile } from 'corvane-request-routes';
import { createModelCache } from '../base/createModelCache.ts';
import { QueryReactiveModel } from '../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { CacheMaxLength, MaxCacheAge } from '../people/lookupCache.ts';

/** The groups that the user belongs to. */
export class GroupListReactiveModel extends QueryReactiveModel<{
  groupList: readonly { email: string; name: string; relatedTagId?: string }[];
}> {
  constructor({ requestClient, globalEventBus }: SdkDeps) {
    super({
      empty: { groupList: [] },
      async fetch() {
        const response = await requestClient.request('GroupGetGroupList', {});
        return response.applyOnOk(({ dataList = [] }) => ({ groupList: dataList }));
      },
      startReactive: (reload) =>
        globalEventBus.subscribe({
          GroupCreate: reload,
          GroupDelete: reload,
          GroupRename: reload,
          GroupExit: reload,
          GroupMembersUpdate: reload,
        }),
    });
  }
}

/** Members are announced before the administrators are saved, so both events matter. */
function onMembershipChange({ globalEventBus }: SdkDeps, address: string) {
  return (reload: () => void) => {
    const listener = ({ groupEmail }: { groupEmail: string }) => {
      if (groupEmail === address) reload();
    };
    return globalEventBus.subscribe({
      GroupMembersUpdate: listener,
      GroupAdministratorsUpdate: listener,
    });
  };
}

export class GroupInfoReactiveModel extends QueryReactiveModel<{
  info?: { memberNumber: number; isAdministrator: boolean };
}> {
  override isDropFromCache = false;

  constructor(deps: SdkDeps, address: string) {
    super({
      empty: {},
      async fetch() {
        const response = await deps.requestClient.request('GroupGetGroupInfo', { address });
        return response.applyOnOk(({ data }) => ({
          info: data && {
            memberNumber: data.memberNumber,
            isAdministrator: data.clientExtraInfo?.isAdmin === true,
          },
        }));
      },
      startReactive: onMembershipChange(deps, address),
    });
  }
}

export function creatGroupInfoRMAPI(deps: SdkDeps) {
  const cache = createModelCache<GroupInfoReactiveModel>(deps, {
    maxSize: CacheMaxLength,
    maxIdleMs: MaxCacheAge,
  });
  return {
    /** Replaces a cached model whose last load failed. */
    getGroupInfoRM(address: string) {
      const cached = cache.get(address);
      if (cached && !cached.value.error) return cached;
      const model = new GroupInfoReactiveModel(deps, address);
      cache.set(address, model);
      return model;
    },
    resetCache: () => cache.clear(),
  };
}

export function getGroupMemberListRM(deps: SdkDeps, { groupEmail }: { groupEmail: string }) {
  return new QueryReactiveModel<{ groupMemberList: readonly IUserProfile[] }>({
    empty: { groupMemberList: [] },
    async fetch() {
      const list = await deps.requestClient.request('GroupGetMemberList', { address: groupEmail });
      return list.applyOnOk(({ dataList = [] }) => ({ groupMemberList: dataList }));
    },
    startReactive: onMembershipChange(deps, groupEmail),
  });
}

export function getGroupAdministratorListRM(deps: SdkDeps, { groupEmail }: { groupEmail: string }) {
  return new QueryReactiveModel<{ groupAdministratorList: readonly IUserProfile[] }>({
    empty: { groupAdministratorList: [] },
    async fetch() {
      const key = 'GroupGetAdministratorList';
      const list = await deps.requestClient.request(key, { address: groupEmail });
      return list.applyOnOk(({ dataList = [] }) => ({ groupAdministratorList: dataList }));
    },
    startReactive: onMembershipChange(deps, groupEmail),
  });
}
