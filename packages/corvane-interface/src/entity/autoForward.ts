import type { ValueOf } from '../utils/valueOf.ts';

/** What happens to a mail here once it has been forwarded automatically. */
export const AutoForwardAction = {
  Reserve: 'reserve',
  Delete: 'delete',
  AsRead: 'asread',
} as const;
export type AutoForwardAction = ValueOf<typeof AutoForwardAction>;

/** Whether a forwarding target has confirmed, and whether forwarding to it is on. */
export const AutoForwardStatus = {
  ValidatedAndDisableAuto: '0',
  ValidatedAndEnableAuto: '1',
  ToBeVerifiedAndDisableAuto: '2',
  ToBeVerifiedAndEnableAuto: '3',
} as const;
export type AutoForwardStatus = ValueOf<typeof AutoForwardStatus>;
