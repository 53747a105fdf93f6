/*
 * Shows the dialog in which an event's time is matched with the free and busy times of its
 * participants. The dialog holds the time, the participants and the entry line as its own state:
 * the time fields, the day arrows and a click in the grid change the time, and the view below
 * changes the rest. On OK, the view first applies what is still in the entry line, and the
 * resulting list is then split by type for the caller. The hook at the end wraps the dialog in an
 * imperative call that gives an outcome for both OK and cancel.
 */
import {
  IconButton,
  LeftArrowIcon,
  RightArrowIcon,
  useComponentToImperativeAPI,
} from 'corvane-component';
import type { CalendarFolder, ComposeEventData, EventParticipant } from 'corvane-core-sdk';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { CorVaneModal } from '#web/components/index.ts';
import { useTrackUnsavedEdits, useUnsavedEdits, useUserSetting } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { showChoosing } from '#web/utils/index.ts';
import { EventTimeFields } from '../timeFields/EventTimeFields.tsx';
import { addDays, getEventTimeHelper, resolveDisplayTime } from '../timeFields/eventTimeRules.ts';
import { CalendarFreeBusyView, type FreeBusyViewHandle } from './CalendarFreeBusyView.tsx';
import { FreeBusyLegend } from './FreeBusyInstrument.tsx';
import { toMovedEvent } from './movedEvent.ts';
import type { FreeBusyParticipant, ParticipantEntry, ParticipantType } from './participants.ts';
import { getDayTimeConfig } from './periods.ts';

const Toolbar = styled.div`
  display: flex;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px;
  margin-bottom: 12px;

  > :last-child {
    margin-left: auto;
  }
`;

/**
 * Goes into the dialog and comes out of it in the same shape, so a caller can pass an earlier
 * outcome back in as the default.
 */
export interface FreeBusyEventConfig {
  requiredParticipants: readonly EventParticipant[];
  optionalParticipants: readonly EventParticipant[];
  meetingRooms: readonly EventParticipant[];
  meetingStartTime: number;
  meetingEndTime: number;
  allDay: boolean;
}

interface FreeBusyModalParams {
  defaultValue: FreeBusyEventConfig;
  enableMeetingRoom: boolean;
  timeZone: SafeTimeZoneInfo;
  /** Where the event will be. Its owner organizes the meeting. */
  calendar: CalendarFolder | undefined;
  /** The event as it is stored, unless it is new. */
  savedEvent: ComposeEventData | undefined;
  /**
   * Gets what OK would return, so that the event's backup has it, and undefined while that is nothing new
   * and once the dialog has closed.
   */
  onChoosing?: (config: FreeBusyEventConfig | undefined) => void;
}

/** Works on its own copies: nothing changes for the caller before OK. */
export function CalendarFreeBusyModal({
  defaultValue,
  enableMeetingRoom,
  timeZone,
  calendar,
  savedEvent,
  onChoosing,
  onSubmit,
  onCancel,
}: FreeBusyModalParams & {
  /**
   * Runs only after the content of the entry line has been accepted.
   */
  onSubmit: (config: FreeBusyEventConfig) => void;
  onCancel: () => void;
}) {
  const { t } = useTranslation();
  const loginEmail = useUserSetting('email');
  const [modalEventTime, setEventTime] = useState({
    startTimestamp: defaultValue.meetingStartTime,
    endTimestamp: defaultValue.meetingEndTime,
    isAllDay: defaultValue.allDay,
  });
  // One flat list with the type on each participant, so that a change of type is a change to one
  // item. `toConfig` splits it into the three lists again.
  const [modalParticipants, setParticipants] = useState<readonly FreeBusyParticipant[]>(() => {
    const as = (type: ParticipantType, list: readonly EventParticipant[]) =>
      list.map((participant) => ({ ...participant, type }));
    return [
      ...as('required', defaultValue.requiredParticipants),
      ...as('optional', defaultValue.optionalParticipants),
      ...as('meetingRoom', defaultValue.meetingRooms),
    ];
  });
  // Kept here and not in the view, because text that hasn't been submitted yet counts as an
  // unsaved edit.
  const [entry, setEntry] = useState<ParticipantEntry>({ email: '', type: 'required' });
  // The values of the first render. Without a setter, they stay the same for as long as the dialog
  // is mounted.
  const [initial] = useState([modalEventTime, modalParticipants]);
  // A click on a name puts it into the entry line.
  const isListed = modalParticipants.some(
    ({ email, type }) => email === entry.email && type === entry.type,
  );
  const edits = useUnsavedEdits();
  // Text in the entry line counts unless it merely repeats a listed participant. The rest is
  // compared by content, so moving the meeting a day on and then back again is no edit. The order
  // of the participants matters to the comparison.
  const hasEdits =
    (entry.email.trim() !== '' && !isListed) ||
    JSON.stringify([modalEventTime, modalParticipants]) !== JSON.stringify(initial);
  useTrackUnsavedEdits(hasEdits, { ownEdits: edits });

  // The user counts as the organizer if there is no calendar or its owner isn't known.
  const ownerEmail = calendar?.ownerEmail ?? loginEmail;
  // Undefined for a new event. The memo keeps the object's identity between renders, as it is
  // handed down to the row of each participant.
  const movedEvent = useMemo(
    () => savedEvent && toMovedEvent(savedEvent, ownerEmail),
    [savedEvent, ownerEmail],
  );
  const { startTimestamp, endTimestamp, isAllDay } = modalEventTime;
  // The day arrows and the clicks in the grid all set the start through this one function, so they
  // follow the same rule for what becomes of the end.
  const { changeStartTime } = getEventTimeHelper(modalEventTime, timeZone);
  const moveTo = (timestamp: number) => setEventTime(changeStartTime(timestamp));

  const view = useRef<FreeBusyViewHandle>(null);

  // Takes the participants as an argument, because `modalParticipants` still holds the old list
  // right after a commit: a state update shows only in the next render. The order within each type
  // is kept.
  function toConfig(participants: readonly FreeBusyParticipant[]): FreeBusyEventConfig {
    const ofType = (type: ParticipantType) => participants.filter((each) => each.type === type);
    return {
      meetingStartTime: startTimestamp,
      meetingEndTime: endTimestamp,
      allDay: isAllDay,
      requiredParticipants: ofType('required'),
      optionalParticipants: ofType('optional'),
      meetingRooms: ofType('meetingRoom'),
    };
  }

  // Uses `preview` and not `commit`, since this runs while someone is typing and must neither
  // change the list nor show an error for half an address. As an effect event, it reads the latest
  // values without making a new `onChoosing` a reason to report again.
  const reportChoice = useEffectEvent(() =>
    onChoosing?.(hasEdits ? toConfig(view.current?.preview() ?? modalParticipants) : undefined),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: each of them changes the choice.
  useEffect(() => reportChoice(), [modalEventTime, modalParticipants, entry]);

  function submit() {
    // A refused entry gives undefined, which keeps the dialog open with the text still in the
    // line. An empty list is truthy, so a meeting without participants is submitted.
    const participants = view.current ? view.current.commit() : modalParticipants;
    if (participants) onSubmit(toConfig(participants));
  }

  return (
    <CorVaneModal
      open
      size={1080}
      titleOption={{ title: t('calendar.compose.event.button.freeBusy'), closable: true }}
      footerLeading={<FreeBusyLegend />}
      onOk={submit}
      onCancel={() => edits.confirmLeave(onCancel)}
    >
      <Toolbar>
        <EventTimeFields time={modalEventTime} timeZone={timeZone} onChange={setEventTime} />
        <div>
          <IconButton
            title={t('calendar.compose.event.freeBusy.previous')}
            icon={<LeftArrowIcon size={16} />}
            onClick={() => moveTo(addDays(startTimestamp, -1, timeZone))}
          />
          <IconButton
            title={t('calendar.compose.event.freeBusy.next')}
            icon={<RightArrowIcon size={16} />}
            onClick={() => moveTo(addDays(startTimestamp, 1, timeZone))}
          />
        </div>
      </Toolbar>
      <CalendarFreeBusyView
        loginEmail={loginEmail}
        calendar={calendar}
        enableMeetingRoom={enableMeetingRoom}
        timeZone={timeZone}
        movedEvent={movedEvent}
        ref={view}
        participants={modalParticipants}
        onSetParticipants={setParticipants}
        entry={entry}
        onSetEntry={setEntry}
        timeConfig={getDayTimeConfig(startTimestamp, timeZone)}
        currentMeetingPeriod={resolveDisplayTime(modalEventTime, timeZone)}
        onPickTime={moveTo}
      />
    </CorVaneModal>
  );
}

type FreeBusyOutcome = { freeBusyEventConfig?: FreeBusyEventConfig };

/**
 * Joins the dialog's two callbacks into the single `onFinish` that the imperative API works with.
 */
function AwaitedModal({
  onFinish,
  ...params
}: FreeBusyModalParams & { onFinish: (outcome: FreeBusyOutcome) => void }) {
  return (
    <CalendarFreeBusyModal
      {...params}
      onSubmit={(freeBusyEventConfig) => onFinish({ freeBusyEventConfig })}
      onCancel={() => onFinish(getCancelled())}
    />
  );
}

/**
 * Used by the cancel button and by the imperative API, so that both give the same outcome.
 */
const getCancelled = (): FreeBusyOutcome => ({});

/** `freeBusyEventConfig` is absent after a cancel. */
export function useCalendarFreeBusyModal() {
  const modal = useComponentToImperativeAPI(AwaitedModal, getCancelled);
  const showModal = (params: FreeBusyModalParams) => showChoosing(modal.show, params);
  return { showModal, calendarFreeBusyModal: modal.ctxHolder };
}
