import { type BasicError, isServiceUnreachable } from 'corvane-err-utils';
import { ReactiveModel, VersionMutex } from 'corvane-utils';
import type { CalendarEvents } from '../../events/calendarEvents.ts';
import type { CalendarDeps } from '../calendarDeps.ts';
import type { CalendarEventDetail, CalendarFolder } from '../records.ts';
import { type CalendarEventPermissions, resolveEventPermissions } from './eventPermissions.ts';
import { isEventOccurrence } from './eventReference.ts';
import { fetchCalendarEventDetailByEventId } from './fetchEvent.ts';

interface StoredValue {
  isLoading: boolean;
  error?: BasicError;
  /** Stays during a reload, and after a failed one. */
  detail?: CalendarEventDetail;
  loginEmail?: string;
  calendarFolders?: readonly CalendarFolder[];
}

export interface CalendarEventDetailValue extends StoredValue, CalendarEventPermissions {
  /** The event's calendar. */
  folder?: CalendarFolder;
}

function withPermissions(stored: StoredValue): CalendarEventDetailValue {
  const { detail, calendarFolders, loginEmail } = stored;
  const folder = calendarFolders?.find(({ id }) => id === detail?.folderId);
  return { ...stored, folder, ...resolveEventPermissions(detail, folder, loginEmail) };
}

/** One event, series or occurrence, with what the user may do with it. */
export class CalendarEventDetailRM extends ReactiveModel<StoredValue, CalendarEventDetailValue> {
  override isDropFromCache = false;

  private readonly deps: CalendarDeps;
  private readonly eventId: string;
  private readonly loads = new VersionMutex();
  private readonly deleteListeners = new Set<() => void>();
  /** The series that changed before the first response told which one the event belongs to. */
  private readonly pendingSeriesIds = new Set<string>();
  private readonly subscriptions: (() => void)[];
  private isGone = false;

  constructor(deps: CalendarDeps, eventId: string) {
    const folderRM = deps.getCalendarFolderRM();
    const settingRM = deps.getUserSettingRM();
    super({
      initValue: {
        isLoading: true,
        loginEmail: settingRM.value.userSetting.loginEmail,
        calendarFolders: folderRM.value.folders,
      },
      modelTransformer: withPermissions,
    });
    this.deps = deps;
    this.eventId = eventId;
    const bus = deps.globalEventBus;
    this.subscriptions = [
      folderRM.onUpdate(({ folders: calendarFolders }) => {
        if (calendarFolders !== this.originValue.calendarFolders) this.update({ calendarFolders });
      }),
      settingRM.onUpdate(({ userSetting: { loginEmail } }) => {
        if (loginEmail !== this.originValue.loginEmail) this.update({ loginEmail });
      }),
      bus.on('CalendarEventUpdate', (update) => this.eventUpdateReducer(update)),
      bus.on('CalendarEventDetailPartialUpdate', (update) => {
        if (update.eventId === eventId) this.mergeDetail(update.detail);
      }),
      bus.on('CalendarEventTagsPartialUpdate', ({ tagIds, ...ids }) => {
        const isOwnSeries = ids.primaryEventId === this.originValue.detail?.primaryId;
        if (ids.eventId === eventId || isOwnSeries) this.mergeDetail({ tagIds });
      }),
    ];
    this.reload();
  }

  override deactivate(): void {
    for (const unsubscribe of this.subscriptions.splice(0)) unsubscribe();
  }

  reload(): void {
    void this.fetch();
  }

  /** Returns an unsubscribe function. */
  onEventDelete(listener: () => void): () => void {
    this.deleteListeners.add(listener);
    return () => this.deleteListeners.delete(listener);
  }

  private async fetch(): Promise<void> {
    const { deps, eventId } = this;
    if (deps.isDisposed()) return;
    const ticket = this.loads.update();
    this.update({ isLoading: true, error: undefined });
    const result = await fetchCalendarEventDetailByEventId(deps, eventId);
    if (ticket.isExpired()) return;
    const isOutdated = result.isOk() && this.pendingSeriesIds.has(result.value.primaryId);
    this.pendingSeriesIds.clear();
    if (isOutdated) return this.fetch();
    if (result.isErr()) {
      this.update({ isLoading: false, error: result.value });
      const isRefused = !isServiceUnreachable(result.value);
      const isGone = isRefused && !this.isGone && (await this.isMissingFromSeries());
      if (!isGone || ticket.isExpired()) return;
      this.isGone = true;
      this.announceDeletion();
      return;
    }
    this.isGone = false;
    const detail = result.value;
    const tagIds =
      deps.getPendingEventTagIds({ eventId, primaryEventId: detail.primaryId }) ?? detail.tagIds;
    this.update({ isLoading: false, error: undefined, detail: { ...detail, tagIds } });
  }

  private eventUpdateReducer(update: CalendarEvents['CalendarEventUpdate']): void {
    const { updateEventIds = [], updatePrimaryEventIds = [] } = update;
    const { deleteEventIds = [], deletePrimaryEventIds = [] } = update;
    const { isLoading, detail } = this.originValue;
    const primaryId = detail?.primaryId;
    // A push names a changed series by its own event id, which is its primary id.
    const changedSeries = [...updatePrimaryEventIds, ...updateEventIds];
    if (updateEventIds.includes(this.eventId) || (primaryId && changedSeries.includes(primaryId))) {
      this.reload();
    } else if (isLoading && !primaryId) {
      for (const id of changedSeries) this.pendingSeriesIds.add(id);
    }

    const isSeriesDeleted = primaryId && deletePrimaryEventIds.includes(primaryId);
    if (deleteEventIds.includes(this.eventId) || isSeriesDeleted) this.announceDeletion();
  }

  private announceDeletion(): void {
    for (const listener of [...this.deleteListeners]) listener();
  }

  /** A series that moves to other days loses its occurrences, and no notice names them. */
  private async isMissingFromSeries(): Promise<boolean> {
    const { detail } = this.originValue;
    if (!detail || !isEventOccurrence(detail)) return false;
    return (await fetchCalendarEventDetailByEventId(this.deps, detail.primaryId)).isOk();
  }

  private mergeDetail(changes: Partial<CalendarEventDetail>): void {
    const { detail } = this.originValue;
    if (detail) this.update({ detail: { ...detail, ...changes } });
  }

  private update(changes: Partial<StoredValue>): void {
    this.setValue({ ...this.originValue, ...changes });
  }
}
