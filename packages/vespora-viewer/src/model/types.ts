import type {
  CalendarNavType,
  CalendarSourceEnum,
  CalendarTypeEnum,
  CalendarViewEventTypeEnum,
  EventResponseStatus,
  EventStatus,
  PallFinishStatus,
  PersonScheduleTagEnum,
  PrivilegeEnum,
} from './enums.ts';

/** One occurrence of an event. */
export interface IEventInstanceViewModel {
  /** Unique among all instances. */
  id: string;
  /** Shared by the occurrences of a series. */
  eventId: string;
  calendarId: string;
  /** The navigation entry of the event's calendar. Without one, the event is not shown. */
  navId: string;
  folderId: string;
  type: CalendarTypeEnum;
  eventType: CalendarViewEventTypeEnum;
  title: string;
  /** The month view prefers it to `title`. */
  originSubject: string;
  start: Date;
  /** Exclusive. An all-day event runs from midnight to midnight in the viewer's time zone. */
  end: Date;
  allDay: boolean;
  location?: string;
  /** May hold HTML. */
  description?: string;
  status: EventStatus;
  selfStatus: EventResponseStatus;
  /** The organiser's user id. */
  senderId: string;
  attendeeIds?: readonly string[];
  uniqueId: string;
  ownerUid: string;
  source: CalendarSourceEnum;
  acl: { canOperate?: boolean };
  draggable: boolean;
  resizeable: boolean;
  /** While false, dragging and resizing leave the event where it is. */
  interaction: boolean;
  canDelete: boolean;
  /** A CSS colour that replaces the calendar's. */
  color?: string;
  privilege?: PrivilegeEnum;
  /** A task, which is shown by its due time. */
  isTbTask?: boolean;
  /** A task's state by user id. */
  finishStatus?: Readonly<Record<string, PallFinishStatus>>;
  isShareFolder?: boolean;
  calendarTypeVersion?: number;
  extension?: {
    roomName?: string;
    roomBookingId?: string;
    personScheduleTag?: PersonScheduleTagEnum;
  };
  meetingRoom?: { roomName?: string };
}

export type EventInstance = IEventInstanceViewModel;

/** One calendar of the folder list. */
export interface NavModel {
  type: CalendarNavType;
  navId: string;
  name: string;
  checked: boolean;
  canShare: boolean;
  /** RRGGBB or AARRGGBB, without "#". */
  color: string;
  /** Entries with the same id form a group. */
  navListId: string;
  navListName: string;
  navListSort: number;
  model: {
    /** The user's own calendar has the user's id. */
    folderId: string;
    name: string;
    ownerId: string;
    color: string;
    canShare: boolean;
    checked: boolean;
    privilege?: PrivilegeEnum;
  };
}

export type NavCache = ReadonlyMap<string, NavModel>;

export interface NavGroup {
  navListId: string;
  navListName: string;
  isCollapsed: boolean;
  navIds: readonly string[];
}

/** Working days and holidays by "YYYY-MM-DD". */
export type DateCache = Readonly<Record<string, { isWorkingDay: boolean; isHoliday: boolean }>>;

/**
 * How the viewer reaches its host. A host that only shows events supplies `calendars.list.users`
 * and `events.list`; the viewer then offers no action that would need the rest.
 */
export interface InjectApi {
  users?: { getMyOpenId(): Promise<string> };
  calendars: {
    list: {
      me?(): Promise<readonly NavModel[]>;
      users(): Promise<readonly NavModel[]>;
      /** Called when the user checks or unchecks a calendar. */
      update?(navId: string, navModel: NavModel): Promise<void>;
    };
  };
  events: {
    /**
     * `start` and `end` are milliseconds; an empty `calendarId` means all calendars. A host that
     * isn't ready resolves to undefined and calls `reload` later; until then the views are loading.
     */
    list(range: {
      calendarId: string;
      start: number;
      end: number;
    }): Promise<readonly EventInstance[] | undefined>;
    create?(
      event: Pick<EventInstance, 'title' | 'start' | 'end' | 'allDay'>,
    ): Promise<EventInstance>;
    responseEvent?(response: {
      event: EventInstance;
      status: EventResponseStatus;
    }): Promise<EventInstance>;
    deleteEvent?(target: { event: EventInstance }): Promise<EventInstance>;
    getDateCache?(): Promise<DateCache>;
  };
}

export interface DraftEvent {
  start: Date;
  end: Date;
  isAllDay: boolean;
}

/** For whole days, `end` is the start of the last selected day. */
export interface SlotSelection extends DraftEvent {
  action: 'select' | 'click' | 'doubleClick';
}

export interface EventUpdate {
  eventInstance: EventInstance;
  updateData: Pick<EventInstance, 'start' | 'end' | 'allDay'>;
}
