export * from './displayTexts.ts';
export * from './speedometer.ts';
export * from './uploadScheduler.ts';
