export { getWeekDay } from '../time/timeUtils.ts';
export * from './eventDays.ts';
export * from './eventStatus.ts';
export * from './eventTexts.ts';
export * from './sortEvents.ts';
