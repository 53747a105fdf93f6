import type { ValueOf } from '../utils/valueOf.ts';

export const SignatureDefaultType = {
  New: 'NEW',
  ReplyAndForward: 'REPLY_AND_FORWARD',
} as const;
export type SignatureDefaultType = ValueOf<typeof SignatureDefaultType>;
