export * from './dayChangeTimer.ts';
export * from './rawWsTimeZone.ts';
export * from './removeMsFromISODateString.ts';
export * from './safeTimeZoneInfo.ts';
export * from './safeTz.ts';
export * from './timeZones.ts';
export * from './week.ts';
