import { canWriteCalendarFolder } from 'corvane-core-sdk';
import { useId, useState } from 'react';
import { styled } from 'styled-components';
import { BorderlessSelect } from '#web/components/index.ts';
import { useAccountName } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useCalendarFolder } from '../folders/useCalendarFolder.ts';
import {
  MeetingRequestError,
  OnlineMeetingEntry,
  OnlineMeetingSelector,
} from '../onlineMeeting/OnlineMeetingViews.tsx';
import { useOnlineMeeting } from '../onlineMeeting/useOnlineMeeting.ts';
import { ComposeSenderInfo, fieldParts } from './composeViews.ts';
import { FormRow, flushLeft, Hint } from './formRows.tsx';
import type { EventEditor } from './useEventEditor.ts';

const Location = styled(fieldParts.Subject)`
  font-size: inherit;
  font-weight: 400;
  line-height: calc(var(--row-height) - 16px);
`;

const Dot = styled.span`
  display: inline-block;
  width: 10px;
  height: 10px;
  margin-right: 8px;
  border-radius: 50%;
`;

/** Stays beside the calendar, also in a small window: it appears with the first attendee, and would move the text. */
const Organizer = styled.span`
  display: flex;
  flex: 1 1 0;
  align-items: center;
  min-width: 0;
`;

/** The location and the online meeting. */
export function LocationRows({ editor: { model, value, body } }: { editor: EventEditor }) {
  const { t } = useTranslation();
  const meeting = useOnlineMeeting(model, body.rewrite);
  const { availableMeetingProviders: providers, capabilitiesError } = meeting;
  const isRecurring = value.eventData.recurrenceRule !== undefined || value.isOccurrence;
  const [isExpanded, setIsExpanded] = useState(false);
  if (meeting.hasAssociatedMeeting && !isExpanded) setIsExpanded(true);
  const canCreate = providers.length > 0 || capabilitiesError || meeting.isLoadingCapabilities;
  const showsMeeting = meeting.hasAssociatedMeeting || (isExpanded && !isRecurring && canCreate);

  function expand() {
    if (isRecurring) return;
    setIsExpanded(true);
    // With one provider there is nothing to choose.
    const [first, second] = providers;
    if (first && !second) meeting.selectorProps.onChange(first.provider);
  }

  const label = t('label.nocolon.location');
  const entry = !showsMeeting && (providers.length > 0 || capabilitiesError) && (
    <OnlineMeetingEntry
      isRecurring={isRecurring}
      capabilitiesError={capabilitiesError}
      disabled={value.isSending}
      onExpand={expand}
      onRetryCapabilities={meeting.retryCapabilities}
    />
  );
  return (
    <>
      <FormRow label={label} actions={entry}>
        <Location
          aria-label={label}
          placeholder={t('calendar.compose.event.location.placeholder')}
          value={value.eventData.location}
          onChange={({ target }) => model.setLocation(target.value)}
        />
      </FormRow>
      {showsMeeting && (
        <FormRow label={t('calendar.onlineMeeting.label')}>
          <span style={flushLeft}>
            {capabilitiesError && !meeting.hasAssociatedMeeting ? (
              <MeetingRequestError
                error={capabilitiesError}
                disabled={value.isSending}
                onRetry={meeting.retryCapabilities}
              />
            ) : (
              <OnlineMeetingSelector
                meeting={meeting}
                isCreating={Boolean(value.isOnlineMeetingCreating)}
                disabled={value.isSending || meeting.isLoadingCapabilities}
              />
            )}
          </span>
        </FormRow>
      )}
    </>
  );
}

/** The calendar that holds the event, and who organizes it. */
export function CalendarRow({ editor: { model, value } }: { editor: EventEditor }) {
  const { t } = useTranslation();
  const organizerLabelId = useId();
  const { folders = [] } = useCalendarFolder().value;
  const { eventData, organizerOptions, isNew, isOccurrence } = value;
  const { folderId, organizer } = eventData;
  const current = folders.find(({ id }) => id === folderId);
  // A saved event stays with its calendar's owner, and an occurrence with its series.
  const isFixed = isOccurrence || (!isNew && current?.isShared);
  const options = folders
    .filter(
      (each) => each === current || (canWriteCalendarFolder(each) && (isNew || !each.isShared)),
    )
    .map(({ id, name, color }) => ({
      value: id,
      title: name,
      label: (
        <>
          <Dot style={{ background: color }} />
          {name}
        </>
      ),
    }));

  const isMeeting = model.autoResolvedEventTypeBasedOnParticipants === 'meeting';
  const accountName = useAccountName();
  const hasOrganizer = isMeeting && organizer && !current?.isShared;
  const label = t('label.nocolon.calendar');
  return (
    <FormRow label={label}>
      <BorderlessSelect
        aria-label={label}
        style={{ ...flushLeft, maxWidth: 280 }}
        disabled={isFixed}
        value={current?.id}
        options={options}
        onChange={(id: string) => model.setFolderId(id)}
      />
      {!hasOrganizer && accountName && <Hint>{accountName}</Hint>}
      {hasOrganizer && (
        <Organizer>
          <Hint id={organizerLabelId} style={{ flex: 'none', margin: '0 8px 0 16px' }}>
            {t('label.nocolon.organizer')}
          </Hint>
          <ComposeSenderInfo
            labelId={organizerLabelId}
            from={{ email: organizer.email, name: organizer.displayName }}
            options={value.canUpdateEventType ? organizerOptions : []}
            onChange={(chosen) => {
              const isOnBehalf = organizerOptions.some(
                ({ type, from }) => type === 'calendarBehalf' && from.email === chosen.email,
              );
              const sender = isOnBehalf ? organizerOptions[0]?.from : undefined;
              model.setOrganizerAndSender({ organizer: chosen, sender });
            }}
          />
        </Organizer>
      )}
    </FormRow>
  );
}
