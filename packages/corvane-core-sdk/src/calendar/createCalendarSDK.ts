import { bindDeps } from '../base/bindDeps.ts';
import { keepModel } from '../base/keepModel.ts';
import type { SdkDeps } from '../base/sdkDeps.ts';
import { LocalDraftListReactiveModel } from '../mail/compose/drafts/LocalDraftListReactiveModel.ts';
import { cancelMeeting } from './actions/cancelMeeting.ts';
import { deleteCalendarEvent } from './actions/deleteCalendarEvent.ts';
import { getCalendarFreeBusyV2 } from './actions/getCalendarFreeBusy.ts';
import { importCalendar } from './actions/importCalendar.ts';
import { replyCalendarEvent } from './actions/replyCalendarEvent.ts';
import { updateEventReminders } from './actions/updateEventReminders.ts';
import { updateEventTags } from './actions/updateEventTags.ts';
import { CalendarNotifyEventListReactiveModel } from './CalendarNotifyEventListReactiveModel.ts';
import type { EventTagUpdateState } from './calendarDeps.ts';
import { ComposeEventReactiveModel } from './compose/ComposeEventReactiveModel.ts';
import type { ComposeEventOptions } from './compose/composeEventData.ts';
import {
  createComposeForwardEventRM,
  createComposeReplyEventRM,
  createReplyToEventParticipantsRM,
} from './compose/eventMails.ts';
import { isLocalEventSaved } from './compose/isBackupSaved.ts';
import { createEventDetailRMAPI, type EventDetailDeps } from './detail/createEventDetailRMAPI.ts';
import { createCalendarEventReference } from './detail/eventReference.ts';
import {
  fetchCalendarEventDetailByEventId,
  fetchCalendarEventIdFromMail,
} from './detail/fetchEvent.ts';
import { CalendarFolderReactiveModel } from './folders/CalendarFolderReactiveModel.ts';
import {
  changeFolderShareTo,
  changeFolderShareToPermissions,
} from './folders/changeFolderShareTo.ts';
import { CalendarEventListReactiveModel } from './list/CalendarEventListReactiveModel.ts';
import { createSearchCalendarEventListAPI } from './list/createSearchCalendarEventListAPI.ts';

/** Other users may change or withdraw their shares at any time, and other devices add calendars. */
function createFolderRM(deps: SdkDeps): CalendarFolderReactiveModel {
  const model = new CalendarFolderReactiveModel(deps);
  const unsubscribe = deps.globalEventBus.on(
    'CalendarEventUpdate',
    ({ affectedFolderIds = [] }) => {
      const { folders } = model.value;
      const isAffected = affectedFolderIds.some((affectedId) => {
        const folder = folders?.find(({ id }) => id === affectedId);
        return !folder || folder.isShared;
      });
      if (isAffected) void model.reload({ isSilence: true });
    },
  );
  deps.onDispose(unsubscribe);
  return model;
}

export function createCalendarSDK(sdkDeps: SdkDeps) {
  const tagStates = new Map<string, EventTagUpdateState>();
  const deps: EventDetailDeps = {
    ...sdkDeps,
    getCalendarFolderRM: keepModel(sdkDeps, () => createFolderRM(sdkDeps)),
    getEventDetailRM: (eventId) => details.getEventDetailRM(eventId),
    getPendingEventTagIds: ({ eventId, primaryEventId = eventId }) =>
      (tagStates.get(primaryEventId) ?? tagStates.get(eventId))?.latestTagIds,
    eventTagUpdateStates: tagStates,
    eventReminderUpdateTails: new Map(),
  };
  const details = createEventDetailRMAPI(deps);
  const searches = createSearchCalendarEventListAPI(deps);

  return {
    ...bindDeps(deps, {
      changeFolderShareTo,
      changeFolderShareToPermissions,
      fetchCalendarEventDetailByEventId,
      fetchCalendarEventIdFromMail,
      replyCalendarEvent,
      cancelMeeting,
      deleteCalendarEvent,
      updateEventReminders,
      updateEventTags,
      importCalendar,
      getCalendarFreeBusyV2,
      createComposeForwardEventRM,
      createComposeReplyEventRM,
      createReplyToEventParticipantsRM,
      isLocalEventSaved,
    }),
    createCalendarEventReference,
    getCalendarFolderRM: deps.getCalendarFolderRM,
    getEventDetailRM: deps.getEventDetailRM,
    getSearchCalendarEventListRM: searches.getSearchCalendarEventListRM,
    /** A new model for each caller, since a model holds one range. */
    getCalendarEventListRM: () => new CalendarEventListReactiveModel(deps),
    getComposeEventRM: (options?: ComposeEventOptions) =>
      new ComposeEventReactiveModel(deps, options),
    /** What editors that ended without warning have left. */
    getLocalEventListRM: keepModel(
      deps,
      () => new LocalDraftListReactiveModel(deps.getEventBackupStorage),
    ),
    getCalendarNotifyEventListRM: keepModel(
      deps,
      () => new CalendarNotifyEventListReactiveModel(deps),
    ),
  };
}

export type CalendarSDK = ReturnType<typeof createCalendarSDK>;
