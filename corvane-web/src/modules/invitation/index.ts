// What mail shows of an event. The calendar builds on mail and compose, so they can't import it.
export * from './getDisplayEventSubject.ts';
export * from './getEventTimeDescription.ts';
export * from './invitationEvent.tsx';
export * from './ReplyEventAction.tsx';
export * from './replyIcons.tsx';
export * from './useEventDetail.ts';
export * from './useSelectRecurrenceEventOperateOption.tsx';
