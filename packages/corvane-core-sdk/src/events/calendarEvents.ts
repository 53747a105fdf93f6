import type { CalendarReplyEventActionType } from 'corvane-interface';

export interface CalendarEvents {
  CalendarEventUpdate: {
    affectedFolderIds?: readonly string[];
    updateEventIds?: readonly string[];
    updatePrimaryEventIds?: readonly string[];
    deleteEventIds?: readonly string[];
    deletePrimaryEventIds?: readonly string[];
    suspendEventId?: readonly string[];
    clearNotifyEventIds?: readonly string[];
  };
  CalendarEventDetailPartialUpdate: {
    eventId: string;
    detail: { replyStatus: CalendarReplyEventActionType };
  };
  CalendarEventTagsPartialUpdate: {
    eventId: string;
    primaryEventId?: string;
    tagIds: readonly string[];
  };
}
