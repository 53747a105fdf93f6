import type { SdkDeps } from '../base/sdkDeps.ts';
import type { CalendarFolderReactiveModel } from './folders/CalendarFolderReactiveModel.ts';

/** Exists while tag writes of a series are running. */
export interface EventTagUpdateState {
  generation: number;
  /** What the views show. */
  latestTagIds: readonly string[];
  /** What the service has. */
  confirmedTagIds: readonly string[];
  confirmedCalendarId?: string;
  tail: Promise<void>;
}

export interface CalendarDeps extends SdkDeps {
  getCalendarFolderRM(): CalendarFolderReactiveModel;
  /** The tags that a running write is storing for the event or its series. */
  getPendingEventTagIds(ids: {
    eventId: string;
    primaryEventId?: string;
  }): readonly string[] | undefined;
  /** By series. */
  eventTagUpdateStates: Map<string, EventTagUpdateState>;
  /** The last reminder write of each series. */
  eventReminderUpdateTails: Map<string, Promise<void>>;
}

/** Pooled models: the last ten, for a minute after their last use. */
export const modelPoolLimits = { maxSize: 10, maxIdleMs: 60_000 };
