import { readAccountPath, TabConfig, writeAccountPath } from '#web/service/tabs/index.ts';

export type EventDetailTabProps = { eventId: string; accountId?: string };

export const eventDetailTabConfig = new TabConfig<EventDetailTabProps>('calendar-event', {
  serialize: ({ accountId, eventId }) => writeAccountPath(accountId, eventId),
  resolveProps({ pathname }) {
    const { accountId, segments } = readAccountPath(pathname);
    return { accountId, eventId: segments[0] ?? '' };
  },
  generateKey: ({ accountId = '', eventId }) => `${accountId}/${eventId}`,
  canClose: true,
});

export function openCalendarEventDetailTab(props: EventDetailTabProps): void {
  eventDetailTabConfig.openTab({ props }).focus();
}
