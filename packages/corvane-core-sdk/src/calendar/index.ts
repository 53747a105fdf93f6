export type { GatewayEventIdentity } from './actions/gatewayIdentity.ts';
export type {
  EventReminderError,
  EventReminderUpdate,
  EventWriteScope,
} from './actions/updateEventReminders.ts';
export type { EventTagUpdate } from './actions/updateEventTags.ts';
export type { CalendarNotifyEventListValue } from './CalendarNotifyEventListReactiveModel.ts';
export type * from './compose/ComposeEventReactiveModel.ts';
export * from './compose/composeEventData.ts';
export type { ComposeEventValue } from './compose/EventFieldsModel.ts';
export type { EventBackup, EventBackupStorage } from './compose/eventBackup.ts';
export { getBackupTitle } from './compose/eventBackup.ts';
export type { EventMailLabels } from './compose/eventMails.ts';
export type { SaveEventError } from './compose/saveEvent.ts';
export type { CalendarSDK } from './createCalendarSDK.ts';
export type * from './detail/CalendarEventDetailRM.ts';
export * from './detail/eventPermissions.ts';
export * from './detail/eventReference.ts';
export type * from './folders/CalendarFolderReactiveModel.ts';
export type { ShareError, ShareSummaryError } from './folders/changeFolderShareTo.ts';
export * from './folders/permissions.ts';
export { DefaultCalendarFolderColor } from './folders/queryFolderData.ts';
export type * from './list/CalendarEventListReactiveModel.ts';
export * from './onlineMeeting.ts';
export type * from './records.ts';
export * from './utils/advanceTimeToHalfOrFull.ts';
export * from './utils/event.ts';
export * from './utils/eventTime.ts';
export * from './utils/eventTimeHelper.ts';
export * from './utils/recurrenceRule.ts';
export * from './utils/stripShareIdPrefix.ts';
