/*
 * Decides what one viewer sees of the stored calendars and under which ids. `folders` resolves
 * each entry of the viewer's list to the place that holds its events and to the permission there,
 * and the lookups of folders, events and attachments build on that. The `require…` methods throw a
 * refusal when something is missing or not allowed, while the `find…` methods return undefined.
 */
import { CalendarFolderPermission, sharedEventIdPrefix } from 'corvane-interface';
import { ServiceRefusal } from '../ServiceRefusal.ts';
import type { CalendarStore, FolderPlace, StoredFolder } from './CalendarStore.ts';
import { byStart, findOccurrence, instanceOf, listInstances } from './occurrences.ts';
import { type EventInstance, type StoredEvent, wholeEvent } from './StoredEvent.ts';
import type { Span } from './wallClock.ts';

const { Forbidden, CalendarFreeBusy, CalendarReadOnly, CalendarReadWrite } =
  CalendarFolderPermission;
/**
 * Ordered from least to most access, because `allows` compares positions in this list.
 */
const ranks = [Forbidden, CalendarFreeBusy, CalendarReadOnly, CalendarReadWrite];

/** One entry of a user's list of calendars. */
export interface OpenFolder {
  entry: StoredFolder;
  /** Where its events are. */
  place: FolderPlace;
  /**
   * What the viewer may do at `place`. For a subscription it comes from the source folder, not
   * from the viewer's own entry.
   */
  permission: CalendarFolderPermission;
}

export interface OpenEvent extends EventInstance {
  folder: OpenFolder;
}

export function allows({ permission }: OpenFolder, needed: CalendarFolderPermission): boolean {
  // A permission that isn't in the list has position -1 and therefore fails each check, even one
  // for `Forbidden`.
  return ranks.indexOf(permission) >= ranks.indexOf(needed);
}

function withAccess(folder: OpenFolder, needed: CalendarFolderPermission): OpenFolder {
  if (allows(folder, needed)) return folder;
  throw new ServiceRefusal('calendar.accessDenied', 'You have no access to this calendar.');
}

/** The id by which a user knows an event. Those of others' calendars also name their owner. */
export function toEventId(viewer: string, event: StoredEvent, recurrenceId = wholeEvent): string {
  const { owner, uid } = event;
  const id = recurrenceId === wholeEvent ? uid : `${uid}_${recurrenceId}`;
  if (owner === viewer) return id;
  // The owner's length is padded to three digits, so an owner of 15 characters gives `015:` before
  // the name. `findEvent` takes these ids apart again and relies on this shape.
  return `${sharedEventIdPrefix}${`${owner.length}`.padStart(3, '0')}:${owner}:${id}`;
}

/** The calendars as one user may see and change them. */
export class CalendarView {
  readonly store: CalendarStore;
  readonly viewer: string;

  constructor(store: CalendarStore, viewer: string) {
    this.store = store;
    this.viewer = viewer;
  }

  folders(): OpenFolder[] {
    return this.store.foldersOf(this.viewer).map((entry) => {
      const place = entry.source ?? { owner: entry.owner, id: entry.id };
      return { entry, place, permission: this.permissionOn(place) };
    });
  }

  permissionOn(place: FolderPlace): CalendarFolderPermission {
    if (place.owner === this.viewer) return CalendarReadWrite;
    const folder = this.store.findFolder(place);
    // A folder that merely shows another calendar passes on no access, so a subscription can't be
    // shared further. A missing folder counts as forbidden.
    if (!folder || folder.source) return Forbidden;
    return folder.grants[this.viewer] ?? folder.defaultPerm;
  }

  requireFolder(id: string, needed: CalendarFolderPermission = Forbidden): OpenFolder {
    // Searches by the id in the viewer's own list, which for a subscription can differ from the id
    // at its source. With the default `needed`, being in that list is enough.
    const folder = this.folders().find(({ entry }) => entry.id === id);
    if (folder) return withAccess(folder, needed);
    throw new ServiceRefusal('calendar.folderNotFound', 'This calendar no longer exists.');
  }

  eventsIn(folder: OpenFolder): StoredEvent[] {
    const { owner, id } = folder.place;
    // Too little access gives an empty list instead of a refusal, so one closed calendar doesn't
    // spoil a listing of several.
    return allows(folder, CalendarFreeBusy) ? this.store.eventsOf(owner, id) : [];
  }

  /** The events and occurrences that touch a range, in order. */
  listEvents(folderIds: readonly string[], range: Span): OpenEvent[] {
    // Starts from the viewer's folders, so unknown ids are ignored and a repeated id doesn't
    // repeat events.
    return this.folders()
      .filter(({ entry }) => folderIds.includes(entry.id))
      .flatMap((folder) =>
        this.eventsIn(folder)
          .flatMap((event) => listInstances(event, range))
          .map((instance) => ({ ...instance, folder })),
      )
      .sort(byStart);
  }

  /** Finds an event in one of the user's calendars, whatever the permission on it. */
  findEvent(id: string): OpenEvent | undefined {
    // An id without the shared prefix is looked up among the viewer's own events. The three digits
    // are matched but not used; the owner is what stands before the next colon.
    const shared = new RegExp(`^${sharedEventIdPrefix}\\d{3}:([^:]+):(.+)$`).exec(id);
    const instance = this.#findInstance(shared?.[1] ?? this.viewer, shared?.[2] ?? id);
    const { owner, folderId } = instance?.event ?? {};
    // An event counts as found only if the viewer's list has an entry for its folder. The
    // permission isn't checked here, so callers have to do that, as `requireEvent` and
    // `findAttachment` do.
    const folder = this.folders().find(
      ({ place }) => place.owner === owner && place.id === folderId,
    );
    return instance && folder && { ...instance, folder };
  }

  requireEvent(id: string, needed: CalendarFolderPermission): OpenEvent {
    const found = this.findEvent(id);
    if (!found) throw new ServiceRefusal('calendar.eventNotFound', 'This event no longer exists.');
    withAccess(found.folder, needed);
    return found;
  }

  findAttachment(eventId: string, attachmentId: string) {
    const found = this.findEvent(eventId);
    // Seeing free/busy times isn't enough for attachments. Refused access looks the same to the
    // caller as a missing event.
    if (!found || !allows(found.folder, CalendarReadOnly)) return undefined;
    return found.content.attachments.find(({ id }) => id === attachmentId);
  }

  #findInstance(owner: string, id: string): EventInstance | undefined {
    // The whole id is tried first, because a `uid` may itself end like a recurrence id. Only then
    // is the last underscore, with eight digits, a T and six digits after it, split off to find an
    // occurrence of a series.
    const whole = this.store.findEvent(owner, id);
    if (whole) return instanceOf(whole);
    const [, uid, recurrenceId] = /^(.+)_(\d{8}T\d{6})$/.exec(id) ?? [];
    const series = uid ? this.store.findEvent(owner, uid) : undefined;
    return series && recurrenceId ? findOccurrence(series, recurrenceId) : undefined;
  }
}
