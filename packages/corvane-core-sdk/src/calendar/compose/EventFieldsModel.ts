import { type BasicError, type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { DefaultCalendarFolderId } from 'corvane-interface';
import type {
  CreatedOnlineMeeting,
  MailPerson,
  OnlineMeetingCreationInput,
} from 'corvane-request-routes';
import { type Person, personToParticipant, toPerson } from 'corvane-spec';
import { ReactiveModel } from 'corvane-utils';
import type { ComposeAttachment } from '../../mail/compose/attachments/attachmentView.ts';
import type { SenderOption } from '../../mail/compose/recipients/senders.ts';
import { ComposeMailModelSendMailStatus } from '../../mail/compose/sendMailData.ts';
import {
  type ComposeEventData,
  type ComposeEventOptions,
  type ComposeEventStatus,
  type ComposeEventTime,
  type ComposeEventType,
  type EventParticipant,
  hasInvitees,
  toEventParticipant,
} from './composeEventData.ts';

type ParticipantLists = Pick<ComposeEventData, 'requiredParticipants' | 'optionalParticipants'>;

export interface ComposeEventValue extends ComposeEventStatus {
  eventData: ComposeEventData;
  /** The lists into which a name is being typed, as they would be if it were entered now. */
  unfinishedParticipants: Partial<ParticipantLists>;
  /** The same for the location, which takes the name of a room that is being typed. */
  unfinishedLocation?: string;
  /** What an open dialog would set if it were confirmed now. */
  unfinishedChoice?: Partial<ComposeEventData>;
  attachments: readonly ComposeAttachment[];
  sendEventStatus: ComposeMailModelSendMailStatus;
  isSending: boolean;
  isDefaultContentReady: boolean;
  /** Whether the user has changed anything since the editor opened or the event was saved. */
  hasUnsavedChanges: boolean;
  /** Whether the changes are also kept on this computer, until they are saved. */
  hasLocalBackup: boolean;
  organizerOptions: readonly SenderOption[];
  /** Why `init` failed. */
  error?: BasicError;
  isOnlineMeetingCreating?: boolean;
}

export const CalendarEventFolderIdDefault = DefaultCalendarFolderId;

function getInitialValue({
  editEvent,
  initialValue = {},
  backupId,
}: ComposeEventOptions): ComposeEventValue {
  const { attachments: _, ...initialData } = initialValue;
  const now = Date.now();
  return {
    eventData: {
      requiredParticipants: [],
      optionalParticipants: [],
      meetingRooms: [],
      subject: '',
      body: '',
      location: '',
      folderId: CalendarEventFolderIdDefault,
      startTimestamp: now,
      endTimestamp: now,
      allDay: false,
      needNotify: true,
      alarmMinutesBeforeMeeting: 15,
      ...initialData,
    },
    unfinishedParticipants: {},
    attachments: [],
    sendEventStatus: ComposeMailModelSendMailStatus.NotReady,
    isSending: false,
    isDefaultContentReady: false,
    hasUnsavedChanges: false,
    hasLocalBackup: backupId !== undefined,
    isNew: !editEvent,
    isOccurrence: false,
    eventType: 'meeting',
    canUpdateEventType: true,
    organizerOptions: [],
  };
}

/** The fields of an event being composed, and the rules for changing them. */
export abstract class EventFieldsModel extends ReactiveModel<ComposeEventValue> {
  /** Kept for a retry, so that the provider recognises it by its `requestId`. */
  #pendingCreationInput: Readonly<OnlineMeetingCreationInput> | undefined;

  constructor(options: ComposeEventOptions) {
    super({ initValue: getInitialValue(options) });
  }

  /** A meeting that has been sent stays one, even when its last participant is removed. */
  get autoResolvedEventTypeBasedOnParticipants(): ComposeEventType {
    const { eventData, canUpdateEventType } = this.value;
    return hasInvitees(eventData) || !canUpdateEventType ? 'meeting' : 'appointment';
  }

  updateEventType(eventType: ComposeEventType): EitherResult<undefined> {
    if (!this.value.canUpdateEventType) {
      return err({
        code: GlobalErrCode.CALENDAR_UPDATE_EVENT_TYPE_ERROR,
        reason:
          'Cannot change eventType from meeting to appointment when editing meeting which is not new',
      });
    }
    if (eventType !== this.value.eventType) this.update({ eventType, ...this.markChanged() });
    return ok();
  }

  setSubject(subject: string): void {
    this.#edit({ subject });
  }

  setBody(body: string): void {
    this.#edit({ body });
  }

  setLocation(location: string): void {
    this.#edit({ location });
  }

  setFolderId(folderId: string): void {
    this.#edit({ folderId });
  }

  setRequiredParticipants(participants: readonly EventParticipant[]): void {
    this.#edit({ requiredParticipants: participants.map(toEventParticipant) });
  }

  setOptionalParticipants(participants: readonly EventParticipant[]): void {
    this.#edit({ optionalParticipants: participants.map(toEventParticipant) });
  }

  /** Backups keep what is being typed, so that a crash doesn't lose it. Saving the event leaves it out. */
  setUnfinishedParticipants(
    list: keyof ParticipantLists,
    participants: readonly EventParticipant[] | undefined,
  ): void {
    const { [list]: last, ...others } = this.value.unfinishedParticipants;
    if (participants) {
      const unfinishedParticipants = { ...others, [list]: participants.map(toEventParticipant) };
      this.update({ unfinishedParticipants, ...this.markChanged() });
    } else if (last) this.update({ unfinishedParticipants: others });
  }

  setUnfinishedLocation(location: string | undefined): void {
    if (location === this.value.unfinishedLocation) return;
    this.update({ unfinishedLocation: location, ...(location && this.markChanged()) });
  }

  /**
   * Does the same for what is being chosen in a dialog. Call it without a choice once that has closed,
   * which leaves the event as it was before.
   */
  setUnfinishedChoice(choice?: Partial<ComposeEventData>): void {
    if (choice !== this.value.unfinishedChoice) this.update({ unfinishedChoice: choice });
  }

  setMeetingRooms(rooms: readonly EventParticipant[]): void {
    this.#edit({ meetingRooms: rooms.map(toEventParticipant) });
  }

  /** Does nothing before `init` has set an organizer. */
  setOrganizerAndSender({ organizer, sender }: { organizer: MailPerson; sender?: Person }): void {
    if (!this.value.eventData.organizer) return;
    this.#edit({
      organizer: personToParticipant(toPerson(organizer)),
      sender: sender && toPerson(sender),
    });
  }

  setReminderConfig({ enable, miniutesBefore }: { enable: boolean; miniutesBefore?: number }) {
    const current = this.value.eventData.alarmMinutesBeforeMeeting;
    const minutes = enable ? Math.max(0, miniutesBefore ?? current) : current;
    this.#edit({
      needNotify: enable,
      alarmMinutesBeforeMeeting: minutes,
      storedReminders: undefined,
    });
  }

  /** An absent rule removes the current one. */
  setEventTime(time: ComposeEventTime): EitherResult<undefined> {
    const { startTimestamp, endTimestamp, isAllDay: allDay, recurrenceRule } = time;
    if (recurrenceRule && this.#hasOnlineMeeting) {
      return err({
        code: GlobalErrCode.CALENDAR_ONLINE_MEETING_RECURRENCE_NOT_SUPPORTED,
        reason: 'Remove the online meeting before making this event recurring.',
      });
    }
    if (endTimestamp < startTimestamp) {
      return err({
        code: GlobalErrCode.CALENDAR_EVENT_TIME_TO_SET_INVALID,
        reason: 'End time should be greater than start time.',
      });
    }
    this.#edit({ startTimestamp, endTimestamp, allDay, recurrenceRule });
    return ok();
  }

  setCompleteEventTime(time: ComposeEventTime): EitherResult<undefined> {
    return this.setEventTime(time);
  }

  /** Returns the input for the provider's creation call. */
  beginOnlineMeetingCreation(
    provider = 'PALLWICK',
  ): EitherResult<Readonly<OnlineMeetingCreationInput>> {
    const { eventData, sendEventStatus } = this.value;
    const isReady = sendEventStatus === ComposeMailModelSendMailStatus.Ready;
    if (!isReady || this.#hasOnlineMeeting || eventData.recurrenceRule) {
      return err({
        code: GlobalErrCode.CALENDAR_ONLINE_MEETING_INVALID_CREATE_STATE,
        reason: 'Cannot add an online meeting in the current compose state.',
      });
    }
    if (this.#pendingCreationInput?.provider !== provider) {
      this.#pendingCreationInput = Object.freeze({
        requestId: crypto.randomUUID(),
        provider,
        subject: eventData.subject,
        startTimeMs: `${eventData.startTimestamp}`,
        endTimeMs: `${eventData.endTimestamp}`,
      });
    }
    const input = this.#pendingCreationInput;
    this.update({ isOnlineMeetingCreating: true });
    return ok(input);
  }

  /** Call it without a meeting when the creation failed. */
  finishOnlineMeetingCreation(created?: CreatedOnlineMeeting): EitherResult<undefined> {
    // Without the input, the user has removed the meeting while it was being created.
    if (!created || !this.#pendingCreationInput) {
      this.update({ isOnlineMeetingCreating: false });
      return ok();
    }
    const { meta, bodyHtml, joinUrl } = created;
    this.#pendingCreationInput = undefined;
    this.update({
      isOnlineMeetingCreating: false,
      onlineMeetingContent: { bodyHtml, joinUrl },
      eventData: { ...this.value.eventData, onlineMeeting: ok(meta) },
      ...this.markChanged(),
    });
    return ok();
  }

  removeOnlineMeeting(): void {
    this.#pendingCreationInput = undefined;
    this.update({
      onlineMeetingContent: undefined,
      eventData: { ...this.value.eventData, onlineMeeting: null },
      ...this.markChanged(),
    });
  }

  protected update(changes: Partial<ComposeEventValue>): void {
    this.setValue({ ...this.value, ...changes });
  }

  /** What an opener sets before `init` is not the user's change. */
  protected markChanged(): Pick<ComposeEventValue, 'hasUnsavedChanges'> {
    return { hasUnsavedChanges: this.value.isDefaultContentReady };
  }

  get #hasOnlineMeeting(): boolean {
    return Boolean(this.value.isOnlineMeetingCreating || this.value.eventData.onlineMeeting);
  }

  #edit(changes: Partial<ComposeEventData>): void {
    const eventData = { ...this.value.eventData, ...changes };
    const keys = Object.keys(changes) as (keyof ComposeEventData)[];
    const describe = (data: ComposeEventData) => JSON.stringify(keys.map((key) => data[key]));
    if (describe(eventData) === describe(this.value.eventData)) return;
    this.update({ eventData, ...this.markChanged() });
  }
}
