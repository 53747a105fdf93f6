import type { MailGroupListEntry } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import { MailGroupListPageSize } from '../constants.ts';
import { createLookupCache } from '../lookupCache.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { isMailGroupIdentifier } from './MailGroupInfoReactiveModel.ts';

type ListKey =
  | 'MailGroupGetOrganizationMailGroupList'
  | 'MailGroupGetJoinedMailGroupList'
  | 'MailGroupGetMyManagementMailGroupList';

export class MailGroupListReactiveModel extends PagedListReactiveModel<MailGroupListEntry> {
  private readonly subscriptions: (() => void)[];

  constructor({ requestClient, globalEventBus, createdMailGroupCount }: PeopleDeps, key: ListKey) {
    super({
      async fetchPage({ offset }) {
        const page = await requestClient.request(key, { offset, length: MailGroupListPageSize });
        return page.applyOnOk(({ dataList = [], total }) => ({ entries: dataList, total }));
      },
    });
    const refresh = () => void this.reload({ isSilence: true });
    this.subscriptions = [
      createdMailGroupCount.subscribe(refresh),
      globalEventBus.subscribe({
        MailGroupMembersRefresh: refresh,
        MailGroupInfoUpdate: ({ address, memberNumber, displayName, isMember }) => {
          // A change of settings or membership can add a group to the list or remove it.
          if (displayName !== undefined || isMember !== undefined) return refresh();
          if (memberNumber === undefined) return;
          const entries = this.value.entries.map((group) =>
            isMailGroupIdentifier(address, group) ? { ...group, memberNumber } : group,
          );
          this.patch({ entries });
        },
      }),
    ];
  }

  override deactivate(): void {
    for (const unsubscribe of this.subscriptions) unsubscribe();
  }
}

export function createManageMailGroupListAPI(deps: PeopleDeps) {
  const key = 'MailGroupGetMyManagementMailGroupList';
  const { lookUp, resetCache } = createLookupCache<MailGroupListReactiveModel>({
    max: 1,
    onFailed: 'replace',
  });
  return {
    getManageMailGroupListRM: () => lookUp(key, () => new MailGroupListReactiveModel(deps, key)),
    resetCache,
  };
}
