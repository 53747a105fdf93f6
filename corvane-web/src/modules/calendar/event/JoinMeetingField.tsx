import { useRunningFn } from 'corvane-component';
import type { OnlineMeetingMeta } from 'corvane-request-routes';
import { useCoreSDK, useShowError, useUserAgent } from '#web/hooks/index.ts';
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
  const [isJoining, join] = useRunningFn(async () => {
    const { provider, meetingId, operatorEmail } = meta;
    const input = { provider, meetingId, operatorEmail };
    const meeting = await getOnlineMeeting({ requestClient, input });
    if (meeting.isErr()) showError(meeting.value, 'calendar.onlineMeeting.join.failed');
    else openLinkExternal({ url: meeting.value.joinUrl });
  });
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
