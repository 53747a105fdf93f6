import type { ValueOf } from '../../utils/valueOf.ts';

/** The outcome of sending a mail. */
export const MailSendStatus = {
  Sending: 0,
  SendPartial: 1,
  SendSuccess: 2,
  SendFail: 3,
  SendUnknown: 255,
  SendNone: -1,
} as const;
export type MailSendStatus = ValueOf<typeof MailSendStatus>;

/** The outcome of recalling a sent mail. Its numbers differ from those of sending. */
export const MailRecallStatus = {
  SUCCESS: 0,
  PARTIAL: 1,
  FAIL: 2,
  UNKNOWN: 255,
  NONE: -1,
} as const;
export type MailRecallStatus = ValueOf<typeof MailRecallStatus>;

/** Whether a mail was replied to or forwarded. */
export const MailReplyForwardStatus = { None: -1, Replied: 2, Forwarded: 3 } as const;
export type MailReplyForwardStatus = ValueOf<typeof MailReplyForwardStatus>;

/** Where a sent mail is on its way to one recipient, and whether that one has read it. */
export const CorvaneMailSendStatus = {
  Posting: 0,
  InQuarantine: 1,
  Rejected: 10,
  DeliveriedOutside: 20,
  WaitApproval: 30,
  MailGroupRejected: 31,
  MailGroupSplitted: 32,
  DeliveriedInside: 40,
  HasRead: 50,
  HasNotRead: 51,
  None: -1,
  Unknown: 255,
} as const;
export type CorvaneMailSendStatus = ValueOf<typeof CorvaneMailSendStatus>;
