export {
  compareTimeZones,
  convertCorvaneDateTimeToTimestamp,
  convertCorvaneDateToTimestamp,
  convertDeprecatedTimeZoneId,
  convertRawWsTimeZoneToSafeTzDstRule,
  convertTimeStampToCorvaneDate,
  convertTimeStampToCorvaneDateTime,
  convertZonedTimeToCorvaneDateTime,
  createLRUCachePromiseFn,
  createSingletonCachePromiseFn,
  getReactiveValueUntil,
  getUtcOffsetMinutes,
  isTimeInDST,
  isWeekday,
} from 'corvane-utils';
export * from './parseAddrSpec.ts';
export * from './readConfig.ts';
export * from './timeZoneIdList.ts';
export * from './userTimeZone.ts';
