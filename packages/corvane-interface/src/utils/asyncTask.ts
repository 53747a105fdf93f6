import type { ValueOf } from './valueOf.ts';

/** How far a queued task is, such as an upload. */
export const AsyncTaskStatus = {
  InQueue: 'IN_QUEUE',
  InProgress: 'IN_PROGRESS',
  Successful: 'SUCCESSFUL',
  Failed: 'FAILED',
} as const;
export type AsyncTaskStatus = ValueOf<typeof AsyncTaskStatus>;
