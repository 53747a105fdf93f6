import { CalendarIcon, CalendarTimeIcon, PinIcon } from 'corvane-component';
import { convertReceiveMailEventDataToMailCalendarData } from 'corvane-core-sdk';
import { useMemo } from 'react';
import { styled } from 'styled-components';
import { useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getEventTimeDescription } from '#web/modules/invitation/index.ts';
import { useComposerSubject, useComposerValue } from '../composer/useComposerValue.ts';
import type { Composer } from '../tabs/composeWindows.ts';

const Card = styled.div`
  display: flex;
  flex-direction: column;
  gap: 4px;
  margin: 12px;
  padding: 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  background: ${({ theme }) => theme.colorBackgroundContainerSecondary};
  overflow-wrap: anywhere;

  > div {
    display: flex;
    align-items: center;
    gap: 8px;
    color: ${({ theme }) => theme.colorTextSecondary};
  }
`;

/** The meeting that the mail forwards or replies to, if any. */
export function ComposeEventCard({ composer }: { composer: Composer }) {
  const { calendar } = useComposerValue(composer).mailData;
  const subject = useComposerSubject(composer);
  const { t } = useTranslation();
  const userTimeZone = useTimeZone();
  const event = useMemo(
    () => convertReceiveMailEventDataToMailCalendarData(calendar)?.event,
    [calendar],
  );
  if (!event) return null;

  const { start, end, allDay: isAllDay, recurrenceRule } = event.time;
  const { timeZoneId: timeZone, ...zoneRules } = event.time.timeZone;
  const eventTimeZone = { timeZone, ...zoneRules };
  const time = { start, end, isAllDay, recurrenceRule, userTimeZone, eventTimeZone };
  return (
    <Card role="group" aria-label={t('misctext.event')}>
      <div>
        <CalendarIcon size={16} /> {t('misctext.event')}
      </div>
      <strong>{subject}</strong>
      <div>
        <CalendarTimeIcon size={16} /> {getEventTimeDescription(time, t)}
      </div>
      <div>
        <PinIcon size={16} /> {event.location || t('calendar.location.none')}
      </div>
    </Card>
  );
}
