import type { BasicError, EitherResult } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { CalendarEvents } from '../../events/calendarEvents.ts';
import type { CalendarDeps } from '../calendarDeps.ts';
import { canReadCalendarFolder } from '../folders/permissions.ts';
import type { CalendarEvent, CalendarFolder } from '../records.ts';
import {
  type EventDateRange,
  queryCalendarEventsByDateRange,
  searchCalendarEvents,
} from './queryEvents.ts';

export interface CalendarEventListItem {
  detail: CalendarEvent;
  /** False in a calendar that is shared for free/busy only. */
  canViewDetail: boolean;
  /** Whether the event's calendar is selected. */
  show: boolean;
}

export interface CalendarEventListValue {
  isLoading: boolean;
  error?: BasicError;
  calendarEvents: readonly CalendarEventListItem[];
}

interface StoredValue extends Omit<CalendarEventListValue, 'calendarEvents'> {
  calendarEvents: readonly CalendarEvent[];
  calendarFolders?: readonly CalendarFolder[];
}

function toListValue(stored: StoredValue): CalendarEventListValue {
  const { isLoading, error, calendarEvents, calendarFolders = [] } = stored;
  const folders = new Map(calendarFolders.map((folder) => [folder.id, folder]));
  return {
    isLoading,
    error,
    calendarEvents: calendarEvents.map((detail) => {
      const folder = folders.get(detail.folderId);
      const show = folder?.selected ?? false;
      return { detail, canViewDetail: canReadCalendarFolder(folder), show };
    }),
  };
}

/** What a query's result depends on; selecting or renaming a calendar needs no new one. */
function describeAccess(folders: readonly CalendarFolder[] = []): string {
  return folders.map(({ id, permisson }) => `${id}:${permisson}`).join();
}

/** The events of one date range, or the results of one search. It stops with its last listener. */
export class CalendarEventListReactiveModel extends ReactiveModel<
  StoredValue,
  CalendarEventListValue
> {
  private readonly deps: CalendarDeps;
  private readonly loads = new VersionMutex();
  private readonly subscriptions: (() => void)[];
  private dateRange: EventDateRange | undefined;
  private keyword: string | undefined;
  private showRejectedEvents: boolean;

  constructor(deps: CalendarDeps) {
    const folderRM = deps.getCalendarFolderRM();
    const settingRM = deps.getUserSettingRM();
    super({
      initValue: { isLoading: false, calendarEvents: [], calendarFolders: folderRM.value.folders },
      modelTransformer: toListValue,
    });
    this.deps = deps;
    this.showRejectedEvents = settingRM.value.userSetting.showRejectedEvents ?? true;
    this.subscriptions = [
      deps.globalEventBus.on('CalendarEventUpdate', (update) => this.eventUpdateHandler(update)),
      deps.globalEventBus.on('CalendarEventTagsPartialUpdate', (update) =>
        this.eventTagsPartialUpdateHandler(update),
      ),
      folderRM.onUpdate(({ folders }) => folders && this.setFolders(folders)),
      settingRM.onUpdate(({ userSetting: { showRejectedEvents = true } }) => {
        if (showRejectedEvents === this.showRejectedEvents) return;
        this.showRejectedEvents = showRejectedEvents;
        void this.loadRange();
      }),
    ];
  }

  override deactivate(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  /** Before the calendars are known this resolves at once, and the range loads when they are. */
  async setEventListRange(start: number, end: number): Promise<void> {
    if (this.dateRange?.start === start && this.dateRange.end === end) return;
    this.dateRange = { start, end };
    await this.loadRange();
  }

  async setKeyword(keyword: string): Promise<void> {
    this.keyword = keyword;
    await this.load(() => searchCalendarEvents(this.deps, keyword));
  }

  reload(): void {
    if (this.dateRange && this.folderIds.length > 0) void this.loadRange();
    else if (this.keyword) void this.setKeyword(this.keyword);
  }

  private get folderIds(): string[] {
    return this.originValue.calendarFolders?.map(({ id }) => id) ?? [];
  }

  private async loadRange(): Promise<void> {
    const { dateRange, folderIds } = this;
    if (!dateRange || folderIds.length === 0) return;
    const query = { ...dateRange, folderIds, hideRejectedEvents: !this.showRejectedEvents };
    await this.load(() => queryCalendarEventsByDateRange(this.deps, query));
  }

  private async load(query: () => Promise<EitherResult<CalendarEvent[]>>): Promise<void> {
    if (this.deps.isDisposed()) return;
    const ticket = this.loads.update();
    this.update({ isLoading: true });
    const result = await query();
    if (ticket.isExpired()) return;
    if (result.isErr()) {
      this.update({ isLoading: false, error: result.value });
      return;
    }
    const calendarEvents = result.value.map((event) => {
      const ids = { eventId: event.id, primaryEventId: event.primaryId };
      const tagIds = this.deps.getPendingEventTagIds(ids);
      return tagIds ? { ...event, tagIds } : event;
    });
    this.update({ isLoading: false, error: undefined, calendarEvents });
  }

  private setFolders(calendarFolders: readonly CalendarFolder[]): void {
    const previous = this.originValue.calendarFolders;
    if (calendarFolders === previous) return;
    this.update({ calendarFolders });
    if (describeAccess(calendarFolders) !== describeAccess(previous)) void this.loadRange();
  }

  private eventUpdateHandler(update: CalendarEvents['CalendarEventUpdate']): void {
    const { deleteEventIds = [], deletePrimaryEventIds = [], affectedFolderIds = [] } = update;
    const { updateEventIds = [], updatePrimaryEventIds = [] } = update;
    const { calendarEvents: listed, isLoading } = this.originValue;
    const calendarEvents = listed.filter(
      ({ id, primaryId }) =>
        !deleteEventIds.includes(id) && !deletePrimaryEventIds.includes(primaryId),
    );
    if (calendarEvents.length !== listed.length) this.update({ calendarEvents });

    const named = [deleteEventIds, deletePrimaryEventIds, updateEventIds, updatePrimaryEventIds];
    const isOutdated =
      // A running load may have read its events before this change.
      (isLoading && named.some((ids) => ids.length > 0)) ||
      this.folderIds.some((id) => affectedFolderIds.includes(id)) ||
      calendarEvents.some(
        ({ id, primaryId }) =>
          updateEventIds.includes(id) || updatePrimaryEventIds.includes(primaryId),
      );
    if (isOutdated) this.reload();
  }

  private eventTagsPartialUpdateHandler({
    eventId,
    primaryEventId,
    tagIds,
  }: CalendarEvents['CalendarEventTagsPartialUpdate']): void {
    const matches = ({ id, primaryId }: CalendarEvent) =>
      id === eventId || primaryId === primaryEventId;
    const { calendarEvents } = this.originValue;
    if (!calendarEvents.some(matches)) return;
    this.update({
      calendarEvents: calendarEvents.map((event) =>
        matches(event) ? { ...event, tagIds } : event,
      ),
    });
  }

  private update(changes: Partial<StoredValue>): void {
    this.setValue({ ...this.originValue, ...changes });
  }
}
