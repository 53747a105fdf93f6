export type { BatchTask, IdSelection } from './batch/batchTasks.ts';
export {
  createQueryTotalMailOrSessionIdListTaskExecutor,
  type QuerySelection,
} from './batch/idCollector.ts';
export * from './batch/QueueTaskContollerReactiveModel.ts';
export * from './batch/taskExecutors.ts';
export type { MarkedItem } from './markOperations.ts';
export type { MailReportType } from './moveOperations.ts';
export type { ConversationMove } from './movingMails.ts';
