import type { MeetingRoomPage } from 'corvane-request-routes';
import { QueryReactiveModel } from '../../base/QueryReactiveModel.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { createLookupCache } from '../lookupCache.ts';

const DefaultSearchMaxCount = 20;

interface SearchMeetingRoomParams {
  /** Empty for all rooms. */
  keyword: string;
  maxCount?: number;
  /** The `nextCursor` of the previous page. */
  cursor?: string;
}

export class SearchMeetingRoomReactiveModel extends QueryReactiveModel<{
  searchResult: MeetingRoomPage;
}> {
  constructor({ requestClient }: SdkDeps, { keyword, maxCount, cursor }: SearchMeetingRoomParams) {
    super({
      empty: { searchResult: { users: [], hasMore: false } },
      async fetch() {
        const search = { keyword, size: maxCount, cursor };
        const found = await requestClient.request('GetMeetingRoomByKeyword', search);
        return found.applyOnOk((page) => ({ searchResult: { ...page, users: page.users ?? [] } }));
      },
    });
  }
}

export function createSearchMeetingRoomRMAPI(deps: SdkDeps) {
  const { lookUp, resetCache } = createLookupCache<SearchMeetingRoomReactiveModel>({
    onFailed: 'keep',
  });
  function searchMeetingRoomRM(given: SearchMeetingRoomParams) {
    const params = { maxCount: DefaultSearchMaxCount, ...given };
    return lookUp(JSON.stringify(params), () => new SearchMeetingRoomReactiveModel(deps, params));
  }
  return { searchMeetingRoomRM, resetCache };
}
