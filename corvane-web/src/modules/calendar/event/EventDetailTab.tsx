/*
 * Shows an event's detail as the page of a tab and keeps the tab's title in step with the subject.
 * The model is read here for the title only; the content gets the event's id and the function that
 * closes the tab.
 */
import { useReactiveValue } from 'corvane-component';
import { useMemo } from 'react';
import { styled } from 'styled-components';
import { useCoreSDK, useCurrentTab } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useTabTitle } from '#web/layout/index.ts';
import { getDisplayEventSubject } from '#web/modules/invitation/index.ts';
import type { TabViewProps } from '#web/service/tabs/index.ts';
import type { EventDetailTabProps } from '../eventDetailTabConfig.ts';
import { CalendarEventDetail } from './CalendarEventDetail.tsx';

/**
 * Keeps the content centred and at most 880px wide: a 1200px page gets 160px of padding on each
 * side, and one below 880px gets none.
 */
const Page = styled.div`
  height: 100%;
  padding-inline: max(0px, 50% - 440px);
  background: ${({ theme }) => theme.colorBackgroundContainer};
`;

export function EventDetailTab({ tabProps: { eventId } }: TabViewProps<EventDetailTabProps>) {
  const { t } = useTranslation();
  const { close } = useCurrentTab();
  const { calendarSDK } = useCoreSDK();
  // Looking up a failed model loads it again, which must not happen with every render.
  const model = useMemo(() => calendarSDK.getEventDetailRM(eventId), [calendarSDK, eventId]);
  const { detail } = useReactiveValue(model).value;
  // Until the detail is there, or if it can't be loaded, the tab carries the general name for an
  // event.
  const text = detail ? getDisplayEventSubject(detail, t) : t('shell.module.event');
  useTabTitle({ iconType: 'calendar', text });
  return (
    <Page>
      <CalendarEventDetail hideCloseButton eventId={eventId} onClose={() => close()} />
    </Page>
  );
}
