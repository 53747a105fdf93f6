import { CalendarIcon, useUnescapedTFunction } from 'corvane-component';
import type { MailCalendarData, MailDetail } from 'corvane-core-sdk';
import { styled } from 'styled-components';
import { Banner } from '#web/components/index.ts';
import { useApp, useFeatureSet, useTimeZone } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getEventTimeDescription,
  InvitationReplyStatus,
  useInvitationEvent,
} from '#web/modules/invitation/index.ts';
import { LinkButton } from '../../shared/LinkButton.ts';
import { getEventTipKey } from './eventTip.ts';

const Time = styled.div`
  font-weight: 500;
`;

const Tip = styled.div`
  color: ${({ theme }) => theme.colorTextWarn};
`;

/** When and where the meeting of an invitation is, and whether the invitation still holds. */
export function InvitationLines({
  mail,
  calendar,
}: {
  mail: MailDetail;
  calendar: MailCalendarData;
}) {
  const t = useUnescapedTFunction(useTranslation().t);
  const userTimeZone = useTimeZone();
  const { enableEventReminderEdit } = useFeatureSet();
  const { showEventDetail } = useApp().calendar;
  const { uid, location, time } = calendar.event;
  const eventDetail = useInvitationEvent(uid);

  const { start, end, allDay: isAllDay, recurrenceRule } = time;
  const { timeZoneId: timeZone, utcOffsetMinutes, dstRule } = time.timeZone;
  const eventTimeZone = { timeZone, utcOffsetMinutes, safeTzDstRule: dstRule };
  const tipKey = getEventTipKey({
    isCancelled: calendar.cancel,
    isLatest: (mail.clientExtraInfo.calLatest ?? calendar.clientExtraInfo?.calLatest) !== false,
    isRecurring: Boolean(recurrenceRule),
    enableEventReminderEdit,
  });
  const eventId = eventDetail && (recurrenceRule ? eventDetail.primaryId : uid);

  return (
    <Banner
      icon={<CalendarIcon size={16} />}
      message={
        <>
          <Time>
            {getEventTimeDescription(
              { start, end, isAllDay, recurrenceRule, userTimeZone, eventTimeZone },
              t,
            )}
          </Time>
          {location && <div>{location}</div>}
          {tipKey ? <Tip>{t(tipKey)}</Tip> : <InvitationReplyStatus calendar={calendar} />}
        </>
      }
      action={
        eventId &&
        showEventDetail && (
          <LinkButton
            onClick={(event) => {
              event.preventDefault();
              showEventDetail(eventId);
            }}
          >
            {t('mail.detail.event.view')}
          </LinkButton>
        )
      }
    />
  );
}
