import type { MailGroupListEntry } from 'corvane-request-routes';
import { PagedListReactiveModel } from '../../base/PagedListReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { createLookupCache } from '../lookupCache.ts';

const DefaultSearchMaxCount = 20;

interface SearchOptions {
  size?: number;
  types?: readonly ('STATIC' | 'DEPARTMENT' | 'DYNAMIC' | 'USERGROUP')[];
}

export class SearchMailGroupListReactiveModel extends PagedListReactiveModel<MailGroupListEntry> {
  constructor({ requestClient }: SdkDeps, params: SearchOptions & { keyword: string }) {
    const { keyword, types, size = DefaultSearchMaxCount } = params;
    super({
      initialHasMore: false,
      async fetchPage({ cursor }) {
        const search = { keyword, types, size, cursor };
        const page = await requestClient.request('MailGroupSearchMailGroups', search);
        return page.applyOnOk(({ groups = [], ...paging }) => ({ ...paging, entries: groups }));
      },
    });
  }
}

export function createSearchMailGroupListRMAPI(deps: SdkDeps) {
  const { lookUp, resetCache } = createLookupCache<SearchMailGroupListReactiveModel>();
  function getSearchMailGroupListRM(keyword: string, options?: SearchOptions) {
    const params = { keyword, size: DefaultSearchMaxCount, ...options };
    return lookUp(JSON.stringify(params), () => new SearchMailGroupListReactiveModel(deps, params));
  }
  return { getSearchMailGroupListRM, resetCache };
}
