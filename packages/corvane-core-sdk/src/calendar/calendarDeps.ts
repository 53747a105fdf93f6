import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { SdkDeps } from '../base/sdkDeps.ts';
import type { EventTagUpdateState } from './actions/updateEventTags.ts';
import type { CalendarEventDetailRM } from './detail/CalendarEventDetailRM.ts';
import type { CalendarFolderReactiveModel } from './folders/CalendarFolderReactiveModel.ts';

export interface CalendarDeps extends SdkDeps {
  getCalendarFolderRM(): CalendarFolderReactiveModel;
  getEventDetailRM(eventId: string): CalendarEventDetailRM;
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

/** The parameters that name the account's calendar store. */
export async function getCalendarStore(deps: Pick<SdkDeps, 'getUserSettingField'>) {
  const storageOwner = await deps.getUserSettingField('email');
  return { storageOwner, storageType: QueryMimeItemsStorageTypes.Calendar };
}

/** Pooled models: the last ten, for a minute after their last use. */
export const modelPoolLimits = { maxSize: 10, maxIdleMs: 60_000 };
