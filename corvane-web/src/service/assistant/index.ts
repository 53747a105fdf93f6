export type * from './aiPower.ts';
export * from './assistantStart.ts';
export * from './calendarExtraction.ts';
