import type { ValueOf } from '../utils/valueOf.ts';

/** What happens to a mail here once it has been forwarded automatically. */
export const AutoForwardAction = {
  Reserve: 'reserve',
  Delete: 'delete',
  AsRead: 'asread',
} as const;
export type AutoForwardAction = ValueOf<typeof AutoForwardAction>;
