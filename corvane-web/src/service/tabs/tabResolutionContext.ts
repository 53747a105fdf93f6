import type { CoreSDK } from '#web/hooks/host/index.ts';

/** What a tab configuration may use to rebuild its props, such as a compose model, from a URL. */
export interface TabResolutionContext {
  /** Without an id, returns the default account's SDK. Throws for an account that isn't running. */
  getCoreSdk(accountId?: string): CoreSDK;
  /** Absent in a host without a calendar. */
  getCalendarSDK?: (accountId?: string) => ComposeEventSource;
}

export type EventTime = { startTimestamp: number; endTimestamp: number; isAllDay: boolean };

export type EditedEvent = { eventId: string } | { primaryId: string };

/** What the event editor's tab needs of the model that it holds. */
export interface ComposeEventModel {
  setEventTime(time: EventTime): unknown;
  setFolderId(folderId: string): unknown;
}

export interface ComposeEventSource {
  getComposeEventRM(options?: { editEvent: EditedEvent }): ComposeEventModel;
}
