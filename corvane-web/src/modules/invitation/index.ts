// What mail shows of an event. The calendar builds on mail and compose, so they can't import it.
export * from './getEventTimeDescription.ts';
export * from './invitationSlots.ts';
