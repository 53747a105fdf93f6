/*
 * Translates stored folders and events into the records that clients receive. Each layer builds on
 * the one before: describeMeeting gives the fields shared with invitation mails, toRpcEvent adds
 * identity, alarms and the viewer's own data, and toRpcEventDetail adds body and attachments. How
 * much toRpcEvent shows depends on the viewer's permission for the folder.
 */
import { CalendarFolderPermission, QueryMimeItemsStorageTypes } from 'corvane-interface';
import type { RpcCalendarEvent, RpcCalendarFolder } from 'corvane-request-routes';
import { findByEmail, meetingRooms, staff } from '../directory/directory.ts';
import { allows, type OpenEvent, type OpenFolder, toEventId } from './CalendarView.ts';
import { alarmOf, notifyTimeOf } from './reminders.ts';
import { type Attendee, type EventInstance, replyOf } from './StoredEvent.ts';
import { describeTime } from './wallClock.ts';

/**
 * An address that the directory does not know serves as its own name.
 */
export function displayNameOf(email: string): string {
  return findByEmail([...staff, ...meetingRooms], email)?.name ?? email;
}

export function toRpcFolder({ entry, permission }: OpenFolder): RpcCalendarFolder {
  const { id, name, color, selected, source, defaultPerm, grants } = entry;
  const folder = { id, name, color, selected, storagePerm: permission };
  // A folder with a source belongs to someone else, so the record names that owner. Only folders
  // without one list who they are shared with.
  if (source) {
    const storageDesc = { owner: source.owner, type: QueryMimeItemsStorageTypes.Calendar };
    return { ...folder, storageDesc };
  }
  const aclList = Object.entries(grants).map(([displayEmail, perm]) => ({
    rcp: { displayEmail, displayName: displayNameOf(displayEmail) },
    perm,
  }));
  return { ...folder, shareInfo: { defaultPerm, aclList } };
}

/** The fields that an event and an invitation mail have in common. */
export function describeMeeting(instance: EventInstance) {
  const { event, content, recurrenceId } = instance;
  const { subject, location, status, time, organizer } = content;
  // The response is looked up for this very instance, so one occurrence can show a different
  // status from its series.
  const withReply = (people: Attendee[]) =>
    people.map((person) => ({ ...person, partStat: replyOf(instance, person.email) }));
  // The occurrence fields appear only for a single occurrence; for the whole event they are absent
  // rather than empty.
  return {
    uid: event.uid,
    seq: event.seq,
    subject,
    location,
    status,
    time,
    organizer,
    ...(recurrenceId && { recurrenceId, occurrence: true }),
    required: withReply(content.required),
    optional: withReply(content.optional),
    meetingRoom: withReply(content.meetingRoom),
  };
}

/** With free/busy access, an event is nothing but its time. */
export function toRpcEvent(viewer: string, open: OpenEvent): RpcCalendarEvent {
  const { event, content, recurrenceId, folder } = open;
  const identity = {
    id: toEventId(viewer, event, recurrenceId),
    primaryId: toEventId(viewer, event),
    folderId: folder.entry.id,
    owner: event.owner,
    replyStatus: replyOf(open, event.owner),
  };
  // Below read access the result ends here, before subject, people or location are added. The
  // method is a fixed value, so it does not tell whether the event is a meeting.
  if (!allows(folder, CalendarFolderPermission.CalendarReadOnly)) {
    return { ...identity, method: 'PUBLISH', status: content.status, time: content.time };
  }
  const minutes = alarmOf(open);
  // Alarms go out as negative milliseconds, the reverse of what saveEvent reads: 15 minutes become
  // -900,000. No alarm is an empty list. Reminder time and tags are personal, so they are added
  // only if the viewer owns the event.
  return {
    ...identity,
    ...describeMeeting(open),
    method: content.method,
    isOrganizer: event.master === event.owner,
    alarmList: minutes === null ? [] : [{ duration: -minutes * 60_000 }],
    clientExtraInfo: { encFullDisplayWhen: describeTime(content.time) },
    newExtend: content.newExtend,
    ...(event.owner === viewer && { notifyTime: notifyTimeOf(open), tagIds: event.own.tagIds }),
  };
}

export function toRpcEventDetail(viewer: string, open: OpenEvent): RpcCalendarEvent {
  const event = toRpcEvent(viewer, open);
  const { body, html, bigAttachList, attachments } = open.content;
  // Attachments refer to the event by its encoded id, which for an occurrence is that of the
  // occurrence and not of the series.
  const attachList = attachments.map(({ id: attachmentId, name: fileName, size }) => ({
    objectId: event.id,
    objectType: QueryMimeItemsStorageTypes.Calendar,
    owner: viewer,
    attachmentId,
    fileName,
    size,
    tempUrl: '',
  }));
  return { ...event, body, html, attachList, bigAttachList };
}
