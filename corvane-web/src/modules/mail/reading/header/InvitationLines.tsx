import { CalendarIcon } from 'corvane-component';
import { type MailCalendarData, type MailDetail, toSafeTimeZone } from 'corvane-core-sdk';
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
  const { t } = useTranslation();
  const userTimeZone = useTimeZone();
  const { enableEventReminderEdit } = useFeatureSet();
  const { showEventDetail } = useApp().calendar;
  const { location, time } = calendar.event;
  const event = useInvitationEvent(calendar);

  const { start, end, allDay: isAllDay, recurrenceRule } = time;
  const eventTimeZone = toSafeTimeZone(time.timeZone);
  const tipKey = getEventTipKey({
    isCancelled: calendar.cancel,
    isLatest: (mail.clientExtraInfo.calLatest ?? calendar.clientExtraInfo?.calLatest) !== false,
    isRecurring: Boolean(recurrenceRule),
    enableEventReminderEdit,
  });
  const eventId = recurrenceRule ? event?.detail.primaryId : event?.detail.id;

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
          {tipKey ? <Tip>{t(tipKey)}</Tip> : event && <InvitationReplyStatus event={event} />}
        </>
      }
      action={
        eventId &&
        showEventDetail && (
          <LinkButton
            onClick={(click) => {
              click.preventDefault();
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
