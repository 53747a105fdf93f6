export * from './createSubscribeDataChangeService.ts';
export type { ChangeNotice, HttpPushError } from './HTTPPushService.ts';
