import { createLookupCache } from '../lookupCache.ts';
import { MailGroupEntriesReactiveModel } from '../mailGroups/MailGroupEntriesReactiveModel.ts';
import type { PeopleDeps } from '../peopleDeps.ts';

const DefaultSearchMaxCount = 20;

interface SearchOptions {
  size?: number;
  types?: readonly ('STATIC' | 'DEPARTMENT' | 'DYNAMIC' | 'USERGROUP')[];
}

export class SearchMailGroupListReactiveModel extends MailGroupEntriesReactiveModel {
  constructor(deps: PeopleDeps, params: SearchOptions & { keyword: string }) {
    const { keyword, types, size = DefaultSearchMaxCount } = params;
    super(deps, {
      initialHasMore: false,
      async fetchPage({ cursor }) {
        const search = { keyword, types, size, cursor };
        const page = await deps.requestClient.request('MailGroupSearchMailGroups', search);
        return page.applyOnOk(({ groups = [], ...paging }) => ({ ...paging, entries: groups }));
      },
    });
  }
}

export function createSearchMailGroupListRMAPI(deps: PeopleDeps) {
  const { lookUp, resetCache } = createLookupCache<SearchMailGroupListReactiveModel>();
  function getSearchMailGroupListRM(keyword: string, options?: SearchOptions) {
    const params = { keyword, size: DefaultSearchMaxCount, ...options };
    return lookUp(JSON.stringify(params), () => new SearchMailGroupListReactiveModel(deps, params));
  }
  return { getSearchMailGroupListRM, resetCache };
}
