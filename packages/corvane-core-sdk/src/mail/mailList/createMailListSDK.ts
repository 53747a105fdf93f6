import type { MailItemNameShowMode } from 'corvane-interface';
import { bindDeps } from '../../base/bindDeps.ts';
import { createModelCache, getOrCreateModel } from '../../base/createModelCache.ts';
import type { SdkDeps } from '../../base/sdkDeps.ts';
import { queryMailAttachmentList } from '../attachmentList/AttachListReactiveModel.ts';
import { createAttachmentQueryAttachmentListAPI } from '../attachmentList/createAttachmentQueryAttachmentListAPI.ts';
import type { FolderListParams } from './gateway/folderPages.ts';
import { getMailAggregations, type MailAggregationParams } from './gateway/getMailAggregations.ts';
import { getListConversationsRM } from './gateway/ListConversationsReactiveModel.ts';
import { ListFolderMessagesReactiveModel } from './gateway/ListFolderMessagesReactiveModel.ts';
import { QueryMailAggregationsReactiveModel } from './gateway/QueryMailAggregationsReactiveModel.ts';
import {
  type QueryMailListParams,
  QueryMailListReactiveModel,
} from './gateway/QueryMailListReactiveModel.ts';
import { captureUnreadMailView, hasUnreadMailSince } from './gateway/unreadMailView.ts';
import { MailListReactiveModelV2 } from './mails/MailListReactiveModelV2.ts';
import { PaginationMailListReactiveModel } from './mails/PaginationMailListReactiveModel.ts';
import { isMailListSearchMode, type MailListQueryParams } from './query/index.ts';
import { PaginationSessionListReactiveModel } from './sessions/PaginationSessionListReactiveModel.ts';
import { SessionListReactiveModelV2 } from './sessions/SessionListReactiveModelV2.ts';

/**
 * The offset-paged lists are cached, so that returning to a folder shows its rows at once. The
 * cursor-paged ones belong to the view that creates them and stop with their last listener.
 */
export function createMailListSDK(deps: SdkDeps) {
  const attachmentSearch = createAttachmentQueryAttachmentListAPI(deps);
  return {
    getMailListRMV2: cached(
      deps,
      (params, pageSize: number, nameShowMode: MailItemNameShowMode) =>
        new MailListReactiveModelV2(deps, params, pageSize, nameShowMode),
    ),
    getPaginationMailListRM: cached(
      deps,
      (params, pageSize: number, nameShowMode: MailItemNameShowMode) =>
        new PaginationMailListReactiveModel(deps, params, pageSize, nameShowMode),
    ),
    getSessionListRMV2: cached(
      deps,
      (params, pageSize: number) => new SessionListReactiveModelV2(deps, params, pageSize),
    ),
    getPaginationSessionListRM: cached(
      deps,
      (params, pageSize: number) => new PaginationSessionListReactiveModel(deps, params, pageSize),
    ),

    getListFolderMessagesRM: (params: FolderListParams) =>
      new ListFolderMessagesReactiveModel(deps, params),
    getQueryMailListRM: (params: QueryMailListParams) =>
      new QueryMailListReactiveModel(deps, params),
    getQueryMailAggregationsRM: (params: MailAggregationParams) =>
      new QueryMailAggregationsReactiveModel(deps, params),
    ...bindDeps(deps, {
      getListConversationsRM,
      getMailAggregations,
      captureUnreadMailView,
      hasUnreadMailSince,
      queryMailAttachmentList,
    }),

    attachmentQueryAttachmentListRM: attachmentSearch.attachmentQueryAttachmentListRM,
    resetAttachmentSearchCache: attachmentSearch.resetCache,
  };
}

/** Searches have a small cache of their own: each one runs again whenever mail changes. */
function cached<
  Rest extends (string | number)[],
  Model extends { isDropFromCache: boolean; dropFromCache(): void },
>(deps: SdkDeps, create: (params: MailListQueryParams, ...rest: Rest) => Model) {
  const lists = createModelCache<Model>(deps, { maxSize: 8, maxIdleMs: 10 * 60_000 });
  const searches = createModelCache<Model>(deps, { maxSize: 3, maxIdleMs: 60_000 });
  return (params: MailListQueryParams, ...rest: Rest): Model => {
    const fields = Object.entries(params).filter(([, value]) => value !== undefined);
    const key = JSON.stringify([fields.sort(), rest]);
    const cache = isMailListSearchMode(params) ? searches : lists;
    return getOrCreateModel(cache, key, () => create(params, ...rest));
  };
}
