import { ok } from 'corvane-err-utils';
import { LoadingModel, type LoadState } from '../../base/LoadingModel.ts';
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

export interface CalendarEventListValue extends LoadState {
  calendarEvents: readonly CalendarEventListItem[];
}

interface StoredEvents {
  calendarEvents: readonly CalendarEvent[];
  calendarFolders?: readonly CalendarFolder[];
}

function toListValue(stored: StoredEvents & LoadState): CalendarEventListValue {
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
export class CalendarEventListReactiveModel extends LoadingModel<
  StoredEvents,
  CalendarEventListValue
> {
  readonly #deps: CalendarDeps;
  #dateRange: EventDateRange | undefined;
  #keyword: string | undefined;
  #showRejectedEvents: boolean;

  constructor(deps: CalendarDeps) {
    const folderRM = deps.getCalendarFolderRM();
    const settingRM = deps.getUserSettingRM();
    super({
      initValue: { isLoading: false, calendarEvents: [], calendarFolders: folderRM.value.folders },
      modelTransformer: toListValue,
    });
    this.#deps = deps;
    this.#showRejectedEvents = settingRM.value.userSetting.showRejectedEvents ?? true;
    const subscriptions = [
      deps.globalEventBus.on('CalendarEventUpdate', (update) => this.#eventUpdateHandler(update)),
      deps.globalEventBus.on('CalendarEventTagsPartialUpdate', (update) =>
        this.#eventTagsPartialUpdateHandler(update),
      ),
      folderRM.onUpdate(({ folders }) => folders && this.#setFolders(folders)),
      settingRM.onUpdate(({ userSetting: { showRejectedEvents = true } }) => {
        if (showRejectedEvents === this.#showRejectedEvents) return;
        this.#showRejectedEvents = showRejectedEvents;
        if (this.#dateRange) void this.reload();
      }),
    ];
    for (const unsubscribe of subscriptions) this.addCleanup(unsubscribe);
  }

  /** Before the calendars are known this resolves at once, and the range loads when they are. */
  async setEventListRange(start: number, end: number): Promise<void> {
    if (this.#dateRange?.start === start && this.#dateRange.end === end) return;
    this.#dateRange = { start, end };
    await this.reload();
  }

  async setKeyword(keyword: string): Promise<void> {
    this.#keyword = keyword;
    await this.reload();
  }

  override async reload(options?: { isSilence?: boolean }) {
    const hasQuery = this.#dateRange ? this.#folderIds.length > 0 : this.#keyword;
    return hasQuery && !this.#deps.isDisposed() ? super.reload(options) : ok();
  }

  protected override async fetch() {
    const deps = this.#deps;
    const dateRange = this.#dateRange;
    const folderIds = this.#folderIds;
    const hideRejectedEvents = !this.#showRejectedEvents;
    const result = await (dateRange
      ? queryCalendarEventsByDateRange(deps, { ...dateRange, folderIds, hideRejectedEvents })
      : searchCalendarEvents(deps, this.#keyword ?? ''));
    return result.applyOnOk((events) => ({
      calendarEvents: events.map((event) => {
        const ids = { eventId: event.id, primaryEventId: event.primaryId };
        const tagIds = deps.getPendingEventTagIds(ids);
        return tagIds ? { ...event, tagIds } : event;
      }),
    }));
  }

  get #folderIds(): string[] {
    return this.originValue.calendarFolders?.map(({ id }) => id) ?? [];
  }

  #setFolders(calendarFolders: readonly CalendarFolder[]): void {
    const previous = this.originValue.calendarFolders;
    if (calendarFolders === previous) return;
    this.patch({ calendarFolders });
    const isChanged = describeAccess(calendarFolders) !== describeAccess(previous);
    if (isChanged && this.#dateRange) void this.reload();
  }

  #eventUpdateHandler(update: CalendarEvents['CalendarEventUpdate']): void {
    const { deleteEventIds = [], deletePrimaryEventIds = [], affectedFolderIds = [] } = update;
    const { updateEventIds = [], updatePrimaryEventIds = [] } = update;
    const { calendarEvents: listed, isLoading } = this.originValue;
    const calendarEvents = listed.filter(
      ({ id, primaryId }) =>
        !deleteEventIds.includes(id) && !deletePrimaryEventIds.includes(primaryId),
    );
    if (calendarEvents.length !== listed.length) this.patch({ calendarEvents });

    const named = [deleteEventIds, deletePrimaryEventIds, updateEventIds, updatePrimaryEventIds];
    const isOutdated =
      // A running load may have read its events before this change.
      (isLoading && named.some((ids) => ids.length > 0)) ||
      this.#folderIds.some((id) => affectedFolderIds.includes(id)) ||
      calendarEvents.some(
        ({ id, primaryId }) =>
          updateEventIds.includes(id) || updatePrimaryEventIds.includes(primaryId),
      );
    if (isOutdated) void this.reload();
  }

  #eventTagsPartialUpdateHandler({
    eventId,
    primaryEventId,
    tagIds,
  }: CalendarEvents['CalendarEventTagsPartialUpdate']): void {
    const matches = ({ id, primaryId }: CalendarEvent) =>
      id === eventId || primaryId === primaryEventId;
    const { calendarEvents } = this.originValue;
    if (!calendarEvents.some(matches)) return;
    this.patch({
      calendarEvents: calendarEvents.map((event) =>
        matches(event) ? { ...event, tagIds } : event,
      ),
    });
  }
}
