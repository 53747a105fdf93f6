export * from './initMailRefresh.ts';
export * from './initMailRefreshTimerOnly.ts';
export type { SubscribeApiLog } from './longPoll.ts';
export * from './transformErrorResponse.ts';
