/*
 * Creates online meetings in the caller's mailbox and looks them up again by their id. The
 * provider list both validates input and is reported as the capabilities.
 */
import { z } from 'zod';
import {
  createOnlineMeeting,
  onlineMeetingProviders,
  readOnlineMeetings,
  toJoinUrl,
} from '../../calendar/onlineMeetings.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { type Handlers, handler } from '../Handler.ts';

const provider = z.enum(onlineMeetingProviders);
/**
 * Times arrive as strings of digits; signs, fractions and an empty string are refused.
 */
const milliseconds = z.string().regex(/^\d+$/);

export const onlineMeetingHandlers: Handlers = {
  OnlineMeetingGetCapabilities: handler({}, () => ({
    providers: onlineMeetingProviders.map((provider) => ({ provider })),
  })),

  OnlineMeetingCreate: handler(
    {
      requestId: z.uuid(),
      provider,
      subject: z.string(),
      startTimeMs: milliseconds,
      endTimeMs: milliseconds,
    },
    (input, { mailbox }) => createOnlineMeeting(mailbox, input),
  ),

  OnlineMeetingGet: handler({ provider, meetingId: z.string() }, ({ meetingId }, call) => {
    // A meeting is kept with the mailbox that created it, so every account's mailbox is searched.
    // An account without a mailbox adds nothing.
    const meeting = call.accounts
      .list()
      .flatMap(({ email }) => call.mailboxOf(email) ?? [])
      .flatMap(readOnlineMeetings)
      .find((each) => each.meetingId === meetingId);
    if (!meeting) throw new ServiceRefusal('meeting.notFound', 'This meeting no longer exists.');
    const { provider, subject } = meeting;
    return { meeting: { provider, meetingId, subject, joinUrl: toJoinUrl(meetingId) } };
  }),
};
