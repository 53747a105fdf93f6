import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import type { MailSearchField } from '../mailList/query/index.ts';
import { AttachmentQueryAttachmentListReactiveModel } from './AttachmentQueryAttachmentListReactiveModel.ts';
import {
  type AttachmentFilterParams,
  buildAttachmentSearchKQL,
} from './buildAttachmentSearchKQL.ts';

export interface AttachmentSearchParams {
  keyword: string;
  searchFieldList?: readonly MailSearchField[];
  filterParams?: AttachmentFilterParams;
  size?: number;
  cursor?: string;
}

const defaultPageSize = 50;
/** The last two decide whether a file may be saved or forwarded. */
const $select = 'subject,from,sentDateTime,mailId,folderId,confidentialityForSave';

export function createAttachmentQueryAttachmentListAPI(
  deps: Pick<SdkDeps, 'requestClient' | 'onDispose'>,
) {
  const cache = createModelCache<AttachmentQueryAttachmentListReactiveModel>(deps, {
    maxSize: 10,
    maxIdleMs: 60_000,
  });
  return {
    /** Returns the cached model of the same search, whatever its start cursor was. */
    attachmentQueryAttachmentListRM(params: AttachmentSearchParams) {
      const {
        keyword,
        searchFieldList,
        filterParams,
        size = defaultPageSize,
        cursor = '',
      } = params;
      const query = buildAttachmentSearchKQL(keyword, searchFieldList, filterParams);
      return getOrCreateModel(
        cache,
        `${query}__size:${size}`,
        () =>
          new AttachmentQueryAttachmentListReactiveModel(deps, { query, cursor, size, $select }),
      );
    },
    resetCache: () => cache.clear(),
  };
}
