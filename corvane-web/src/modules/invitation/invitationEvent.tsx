import type { MailCalendarData } from 'corvane-core-sdk';
import { useEventReplyActionToolbarNode } from './ReplyEventAction.tsx';
import { isLoadedEvent, type LoadedEvent, useEventDetail } from './useEventDetail.ts';

/** The event, series or occurrence of an invitation mail, if the user's calendar has it. */
export function useInvitationEvent(calendar: MailCalendarData): LoadedEvent | undefined {
  const { value } = useEventDetail(calendar.id || calendar.event.uid);
  return isLoadedEvent(value) && !value.error ? value : undefined;
}

/** The user's response to an invitation, with the buttons that change it. */
export function InvitationReplyStatus({ event }: { event: LoadedEvent }) {
  const node = useEventReplyActionToolbarNode(event);
  return node && <div style={{ margin: '8px 0 4px' }}>{node}</div>;
}
