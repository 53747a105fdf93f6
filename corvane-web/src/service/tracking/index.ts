export * from './autoLog.ts';
export * from './createAccountServiceVersionContext.ts';
export * from './extractMailAiBins.ts';
export * from './LogType.ts';
export * from './pageTracker.ts';
export * from './UserTrackingId.ts';
export * from './useRecordedSuggestions.ts';
