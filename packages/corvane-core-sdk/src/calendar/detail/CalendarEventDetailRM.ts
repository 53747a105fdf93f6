import { type BasicError, type EitherResult, isServiceUnreachable, ok } from 'corvane-err-utils';
import { LoadingModel, type LoadState } from '../../base/LoadingModel.ts';
import type { CalendarEvents } from '../../events/calendarEvents.ts';
import type { CalendarDeps } from '../calendarDeps.ts';
import type { CalendarEventDetail, CalendarFolder } from '../records.ts';
import { type CalendarEventPermissions, resolveEventPermissions } from './eventPermissions.ts';
import { isEventOccurrence } from './eventReference.ts';
import { fetchCalendarEventDetailByEventId } from './fetchEvent.ts';

interface StoredEvent {
  detail?: CalendarEventDetail;
  loginEmail?: string;
  calendarFolders?: readonly CalendarFolder[];
}

export interface CalendarEventDetailValue extends StoredEvent, LoadState, CalendarEventPermissions {
  /** The event's calendar. */
  folder?: CalendarFolder;
}

function withPermissions(stored: StoredEvent & LoadState): CalendarEventDetailValue {
  const { detail, calendarFolders, loginEmail, error } = stored;
  const folder = calendarFolders?.find(({ id }) => id === detail?.folderId);
  return { ...stored, error, folder, ...resolveEventPermissions(detail, folder, loginEmail) };
}

/** One event, series or occurrence, with what the user may do with it. */
export class CalendarEventDetailRM extends LoadingModel<StoredEvent, CalendarEventDetailValue> {
  override isDropFromCache = false;

  readonly #deps: CalendarDeps;
  readonly #eventId: string;
  readonly #deleteListeners = new Set<() => void>();
  /** The series that changed before the first response told which one the event belongs to. */
  readonly #pendingSeriesIds = new Set<string>();
  #isGone = false;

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
    this.#deps = deps;
    this.#eventId = eventId;
    const bus = deps.globalEventBus;
    const subscriptions = [
      folderRM.onUpdate(({ folders: calendarFolders }) => {
        if (calendarFolders !== this.originValue.calendarFolders) this.patch({ calendarFolders });
      }),
      settingRM.onUpdate(({ userSetting: { loginEmail } }) => {
        if (loginEmail !== this.originValue.loginEmail) this.patch({ loginEmail });
      }),
      bus.on('CalendarEventUpdate', (update) => this.#eventUpdateReducer(update)),
      bus.on('CalendarEventDetailPartialUpdate', (update) => {
        if (update.eventId === eventId) this.#mergeDetail(update.detail);
      }),
      bus.on('CalendarEventTagsPartialUpdate', ({ tagIds, ...ids }) => {
        const isOwnSeries = ids.primaryEventId === this.originValue.detail?.primaryId;
        if (ids.eventId === eventId || isOwnSeries) this.#mergeDetail({ tagIds });
      }),
    ];
    for (const unsubscribe of subscriptions) this.addCleanup(unsubscribe);
    void this.reload();
  }

  override async reload(options?: { isSilence?: boolean }) {
    if (this.#deps.isDisposed()) return ok();
    const result = await super.reload(options);
    if (result.isErr()) await this.#announceIfGone(result.value);
    return result;
  }

  /** Returns an unsubscribe function. */
  onEventDelete(listener: () => void): () => void {
    this.#deleteListeners.add(listener);
    return () => this.#deleteListeners.delete(listener);
  }

  protected override async fetch(
    isExpired: () => boolean,
  ): Promise<EitherResult<{ detail: CalendarEventDetail }>> {
    const deps = this.#deps;
    const eventId = this.#eventId;
    const result = await fetchCalendarEventDetailByEventId(deps, eventId);
    if (!isExpired()) {
      const isOutdated = result.isOk() && this.#pendingSeriesIds.has(result.value.primaryId);
      this.#pendingSeriesIds.clear();
      if (isOutdated) return this.fetch(isExpired);
    }
    return result.applyOnOk((detail) => {
      const ids = { eventId, primaryEventId: detail.primaryId };
      return { detail: { ...detail, tagIds: deps.getPendingEventTagIds(ids) ?? detail.tagIds } };
    });
  }

  protected override onLoaded(): void {
    this.#isGone = false;
  }

  async #announceIfGone(error: BasicError): Promise<void> {
    const isLatest = () => this.originValue.error === error;
    if (!isLatest() || this.#isGone || isServiceUnreachable(error)) return;
    if (!(await this.#isMissingFromSeries()) || !isLatest()) return;
    this.#isGone = true;
    this.#announceDeletion();
  }

  #eventUpdateReducer(update: CalendarEvents['CalendarEventUpdate']): void {
    const { updateEventIds = [], updatePrimaryEventIds = [] } = update;
    const { deleteEventIds = [], deletePrimaryEventIds = [] } = update;
    const { isLoading, detail } = this.originValue;
    const primaryId = detail?.primaryId;
    // A push names a changed series by its own event id, which is its primary id.
    const changedSeries = [...updatePrimaryEventIds, ...updateEventIds];
    if (
      updateEventIds.includes(this.#eventId) ||
      (primaryId && changedSeries.includes(primaryId))
    ) {
      void this.reload();
    } else if (isLoading && !primaryId) {
      for (const id of changedSeries) this.#pendingSeriesIds.add(id);
    }

    const isSeriesDeleted = primaryId && deletePrimaryEventIds.includes(primaryId);
    if (deleteEventIds.includes(this.#eventId) || isSeriesDeleted) this.#announceDeletion();
  }

  #announceDeletion(): void {
    for (const listener of [...this.#deleteListeners]) listener();
  }

  /** A series that moves to other days loses its occurrences, and no notice names them. */
  async #isMissingFromSeries(): Promise<boolean> {
    const { detail } = this.originValue;
    if (!detail || !isEventOccurrence(detail)) return false;
    return (await fetchCalendarEventDetailByEventId(this.#deps, detail.primaryId)).isOk();
  }

  #mergeDetail(changes: Partial<CalendarEventDetail>): void {
    const { detail } = this.originValue;
    if (detail) this.patch({ detail: { ...detail, ...changes } });
  }
}
