import { MailGroupListPageSize } from '../constants.ts';
import { createLookupCache } from '../lookupCache.ts';
import type { PeopleDeps } from '../peopleDeps.ts';
import { MailGroupEntriesReactiveModel } from './MailGroupEntriesReactiveModel.ts';

type ListKey =
  | 'MailGroupGetOrganizationMailGroupList'
  | 'MailGroupGetJoinedMailGroupList'
  | 'MailGroupGetMyManagementMailGroupList';

export class MailGroupListReactiveModel extends MailGroupEntriesReactiveModel {
  constructor(deps: PeopleDeps, key: ListKey) {
    super(deps, {
      async fetchPage({ offset }) {
        const length = MailGroupListPageSize;
        const page = await deps.requestClient.request(key, { offset, length });
        return page.applyOnOk(({ dataList = [], total }) => ({ entries: dataList, total }));
      },
    });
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
