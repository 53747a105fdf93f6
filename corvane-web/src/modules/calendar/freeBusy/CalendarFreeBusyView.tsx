/*
 * Lays out the free/busy rows, for the calendar's owner if known, the user and each participant,
 * above the line in which participants are entered. The list and the entry belong to the parent
 * and change through its setters; the state held here is just the address of the participant being
 * edited. A submitted entry is merged into the list by `applyParticipantEntry`, and the line is
 * emptied if that succeeds. Through the ref, the parent can trigger the same submission or look at
 * its result without changing anything.
 */
import {
  CloseIcon,
  focusRingCss,
  IconButton,
  resetNativeButtonCss,
  textEllipsisCss,
} from 'corvane-component';
import type { CalendarFolder } from 'corvane-core-sdk';
import { type EitherResult, GlobalErrCode } from 'corvane-err-utils';
import type { SafeTimeZoneInfo } from 'corvane-utils';
import { type Ref, useImperativeHandle, useState } from 'react';
import { styled } from 'styled-components';
import { BorderlessSelect, SpinLoading } from '#web/components/index.ts';
import { useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { FreeBusyInstrument, FreeBusyInstrumentScales } from './FreeBusyInstrument.tsx';
import type { MovedEvent } from './movedEvent.ts';
import { ParticipantEntryLine } from './ParticipantEntryLine.tsx';
import {
  applyParticipantEntry,
  type FreeBusyParticipant,
  type ParticipantEntry,
  type ParticipantType,
  participantTypeKeys,
} from './participants.ts';
import type { MeetingPeriod, TimeConfig } from './periods.ts';

/**
 * The space for the scrollbar is reserved from the start, so the tracks keep their width once
 * there are enough rows to scroll.
 */
const Rows = styled.div`
  height: 280px;
  overflow-y: auto;
  scrollbar-gutter: stable;
`;

/**
 * The same two columns in each row keep the hour scale in line with the tracks. The scale's row
 * sticks to the top, and needs the background and the `z-index` to cover the rows that scroll
 * beneath it.
 */
const Row = styled.div`
  display: grid;
  grid-template-columns: 300px 1fr;
  border-bottom: 1px solid ${({ theme }) => theme.colorLineLight};

  &:first-child {
    position: sticky;
    top: 0;
    z-index: 1;
    background: ${({ theme }) => theme.colorBackgroundElevated};
  }

  &[aria-current='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const Person = styled.div`
  display: flex;
  align-items: center;
  height: 40px;
  padding-right: 8px;
`;

const Name = styled.button`
  ${resetNativeButtonCss}
  ${focusRingCss}
  ${textEllipsisCss}
  flex: 1;
  text-align: start;
`;

export interface FreeBusyViewHandle {
  /** Applies what is still in the entry line. Returns undefined if that is refused. */
  commit(): readonly FreeBusyParticipant[] | undefined;
  /** The participants as `commit` would return them, or without the entry if that would be refused. */
  preview(): readonly FreeBusyParticipant[];
}

/**
 * `grid` collects the props that each row hands on unchanged to its track.
 */
export function CalendarFreeBusyView({
  ref,
  loginEmail,
  calendar,
  participants,
  onSetParticipants,
  entry,
  onSetEntry,
  enableMeetingRoom,
  timeZone,
  ...grid
}: {
  ref?: Ref<FreeBusyViewHandle>;
  loginEmail: string | undefined;
  calendar: CalendarFolder | undefined;
  participants: readonly FreeBusyParticipant[];
  onSetParticipants: (participants: readonly FreeBusyParticipant[]) => void;
  entry: ParticipantEntry;
  onSetEntry: (entry: ParticipantEntry) => void;
  enableMeetingRoom: boolean;
  timeZone: SafeTimeZoneInfo;
  timeConfig: TimeConfig;
  currentMeetingPeriod: MeetingPeriod;
  movedEvent?: MovedEvent;
  onPickTime: (timestamp: number) => void;
}) {
  const { t } = useTranslation();
  const { message } = useUserAgent();
  // Undefined while the line is for someone new. It keeps the address from when the editing began,
  // so the participant can still be found after the address in the line has been changed.
  const [activeParticipantEmail, setActiveParticipantEmail] = useState<string>();
  // Without a dependency list, the handle is renewed in each render and sees the current entry and
  // list. It must stay above the early return, because hooks have to run in every render.
  useImperativeHandle(ref, () => ({
    commit() {
      const result = submit(entry);
      return result.isOk() ? result.value : undefined;
    },
    preview() {
      // Follows the same rule as `commit`, but shows no message and sets no state.
      const result = applyParticipantEntry(participants, entry, activeParticipantEmail);
      return result.isOk() ? result.value : participants;
    },
  }));
  if (!loginEmail) return <SpinLoading />;

  const types: ParticipantType[] = ['required', 'optional'];
  // A room that is already listed still shows its type without this option, since the select takes
  // its label from the participant.
  if (enableMeetingRoom) types.push('meetingRoom');

  // Without an argument, this empties the line and ends the editing but keeps the type: after an
  // optional participant, the next one starts as optional too.
  function startEditParticipant(edited?: ParticipantEntry) {
    setActiveParticipantEmail(edited?.email);
    onSetEntry(edited ?? { email: '', type: entry.type });
  }

  // Returns the new list as well as setting it, because `commit` needs it before the next render.
  function submit(submitted: ParticipantEntry): EitherResult<readonly FreeBusyParticipant[]> {
    const result = applyParticipantEntry(participants, submitted, activeParticipantEmail);
    if (result.isErr()) {
      // Any other code is reported as a participant who is already listed.
      const isInvalid =
        result.value.code === GlobalErrCode.CALENDAR_FREE_BUSY_PARTICIPANT_EMAIL_INVALID;
      void message.error(
        t(
          isInvalid ? 'misctext.emailInvalid' : 'calendar.compose.event.freeBusy.participantExists',
        ),
      );
      // The entry is left in the line, where it can be corrected.
      return result;
    }
    onSetParticipants(result.value);
    startEditParticipant();
    return result;
  }

  // Goes by the address and not by the type, so it takes out each row with that address. If that
  // participant was being edited, the line is emptied, as it would otherwise refer to someone who
  // is gone.
  function remove(email: string) {
    onSetParticipants(participants.filter((each) => each.email !== email));
    if (email === activeParticipantEmail) startEditParticipant();
  }

  // An address can be listed under two types, so the key of the row needs both.
  function renderParticipant(participant: FreeBusyParticipant) {
    const { email, type } = participant;
    // An empty display name falls back to the address too, which `??` wouldn't do.
    const name = participant.displayName || email;

    function setType(type: ParticipantType) {
      onSetParticipants(
        participants.flatMap((each) => {
          // Compared by identity, as the address may not be unique. If it is listed as required
          // and as optional, setting the first to optional changes that item and drops the second,
          // so one optional item remains.
          if (each === participant) return { ...each, type };
          // Someone who was in both lists is now in this one once.
          return each.email === email && each.type === type ? [] : each;
        }),
      );
      // Otherwise, the entry line would later set the old type again.
      if (email === activeParticipantEmail) onSetEntry({ ...entry, type });
    }

    return (
      <Row
        key={`${type} ${email}`}
        role="group"
        aria-label={name}
        aria-current={email === activeParticipantEmail}
      >
        <Person>
          <Name
            type="button"
            title={email}
            onClick={() => startEditParticipant({ email, name, type })}
          >
            {name}
          </Name>
          <BorderlessSelect
            aria-label={t('calendar.compose.event.freeBusy.typeOf', { name })}
            value={type}
            labelRender={() => t(participantTypeKeys[type])}
            options={types.map((value) => ({ value, label: t(participantTypeKeys[value]) }))}
            onChange={setType}
          />
          <IconButton
            size={24}
            title={t('calendar.compose.event.freeBusy.remove', { name })}
            icon={<CloseIcon size={12} />}
            onClick={() => remove(email)}
          />
        </Person>
        <FreeBusyInstrument {...grid} participantEmail={email} />
      </Row>
    );
  }

  const you = t('calendar.compose.event.freeBusy.you');
  return (
    <>
      <Rows>
        <Row>
          <span />
          <FreeBusyInstrumentScales timeConfig={grid.timeConfig} timeZone={timeZone} />
        </Row>
        {calendar?.ownerEmail && (
          <Row role="group" aria-label={calendar.name}>
            <Person title={calendar.ownerEmail}>{calendar.name}</Person>
            <FreeBusyInstrument {...grid} participantEmail={calendar.ownerEmail} />
          </Row>
        )}
        <Row role="group" aria-label={you}>
          <Person title={loginEmail}>{you}</Person>
          <FreeBusyInstrument {...grid} participantEmail={loginEmail} />
        </Row>
        {participants.map(renderParticipant)}
      </Rows>
      <ParticipantEntryLine
        entry={entry}
        types={types}
        isEditing={activeParticipantEmail !== undefined}
        onChange={onSetEntry}
        onSubmit={submit}
      />
    </>
  );
}
