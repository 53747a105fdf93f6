export type {
  AttachListReactiveModel,
  AttachListValue,
} from '../attachmentList/AttachListReactiveModel.ts';
export type * from '../attachmentList/AttachmentQueryAttachmentListReactiveModel.ts';
export type { AttachmentFilterData } from '../attachmentList/attachmentFilterData.ts';
export type { AttachmentFilterParams } from '../attachmentList/buildAttachmentSearchKQL.ts';
export type { AttachmentSearchParams } from '../attachmentList/createAttachmentQueryAttachmentListAPI.ts';
export type { ContinuousListValue } from './core/ContinuousListModel.ts';
export type { PaginatedListValue } from './core/PaginatedListModel.ts';
export type { FolderListParams } from './gateway/folderPages.ts';
export type {
  MailAggregationGroup,
  MailAggregationParams,
  MailAggregations,
} from './gateway/getMailAggregations.ts';
export type { ListConversationsReactiveModel } from './gateway/ListConversationsReactiveModel.ts';
export type * from './gateway/ListFolderMessagesReactiveModel.ts';
export type * from './gateway/QueryMailAggregationsReactiveModel.ts';
export type * from './gateway/QueryMailListReactiveModel.ts';
export { convertFlagToStatus } from './gateway/transformConversationToSession.ts';
export type * from './mails/MailListReactiveModelV2.ts';
export type { MailListExtra } from './mails/MailListSource.ts';
export type * from './mails/PaginationMailListReactiveModel.ts';
export type { SearchResultFilterData } from './mails/searchResultFilter.ts';
export { updateTagList } from './pages/pageProcessors.ts';
export * from './query/index.ts';
export type * from './sessions/PaginationSessionListReactiveModel.ts';
export type * from './sessions/SessionListReactiveModelV2.ts';
