export * from './subscribeToDayChange.ts';
export * from './timeZoneDisplay.ts';
export * from './timeZoneList.ts';
