/*
 * Offers the link that joins an event's online meeting. A click first prepares the opening, then
 * asks for the current address, and finally either opens it or shows the error.
 */
import { useRunningFn } from 'corvane-component';
import type { OnlineMeetingMeta } from 'corvane-request-routes';
import { useCoreSDK, useLateOpening, useShowError, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { getOnlineMeeting } from '../onlineMeeting/getOnlineMeeting.ts';
import { EventField } from './EventField.tsx';
import { TextLink } from './eventLayout.ts';

/** The link is looked up at the click, since the provider may have changed it. */
export function JoinMeetingField({ meta }: { meta: OnlineMeetingMeta }) {
  const { t } = useTranslation();
  const { requestClient } = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const showError = useShowError();
  const startOpening = useLateOpening();
  const [isJoining, join] = useRunningFn(async () => {
    // Has to come before the first await, while the click is still being handled, since browsers
    // can refuse a window that is opened later.
    const openWhenAwaited = startOpening();
    const { provider, meetingId, operatorEmail } = meta;
    const input = { provider, meetingId, operatorEmail };
    const meeting = await getOnlineMeeting({ requestClient, input });
    // A failed lookup arrives as a result and not as an exception. In that case `openWhenAwaited`
    // isn't called.
    if (meeting.isErr()) showError(meeting.value, 'calendar.onlineMeeting.join.failed');
    else {
      const { joinUrl: url } = meeting.value;
      const name = t('calendar.onlineMeeting.join');
      openWhenAwaited({ name, id: meetingId, open: () => openLinkExternal({ url }) });
    }
  });
  // While a lookup runs, `aria-busy` announces it and further clicks do nothing, so an impatient
  // double click sends one request.
  return (
    <EventField
      title={t('calendar.field.online')}
      content={
        <TextLink aria-busy={isJoining} onClick={() => isJoining || join()}>
          {t('calendar.onlineMeeting.join')}
        </TextLink>
      }
    />
  );
}
