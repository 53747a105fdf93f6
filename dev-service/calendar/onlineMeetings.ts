/*
 * Creates online meetings and keeps them as one list in the mailbox's records. Creation reads the
 * list, reuses the entry with the same `requestId` or appends a new one, and returns the join link
 * with a piece of HTML for the event's body.
 */
import { randomInt } from 'node:crypto';
import type { CreatedOnlineMeeting } from 'corvane-request-routes';
import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';

export const onlineMeetingProviders = ['PALLWICK'] as const;

const recordName = 'onlineMeetings';
const meeting = z.object({
  requestId: z.string(),
  provider: z.string(),
  subject: z.string(),
  meetingId: z.string(),
});

/**
 * A mailbox without the record has no meetings, while a record of the wrong shape throws.
 */
export const readOnlineMeetings = ({ records }: Mailbox) =>
  z.array(meeting).parse(records.read(recordName) ?? []);

export const toJoinUrl = (meetingId: string) => `https://meet.pallwick.example/j/${meetingId}`;

/** A repeated `requestId` returns the meeting that it created first. */
export function createOnlineMeeting(
  mailbox: Mailbox,
  { requestId, provider, subject }: Omit<z.output<typeof meeting>, 'meetingId'>,
): CreatedOnlineMeeting {
  const meetings = readOnlineMeetings(mailbox);
  const known = meetings.find((each) => each.requestId === requestId);
  // The upper bound is exclusive, so the number has nine digits.
  const meetingId = known?.meetingId ?? `${randomInt(1e8, 1e9)}`;
  if (!known) {
    mailbox.records.write(recordName, [...meetings, { requestId, provider, subject, meetingId }]);
  }
  const joinUrl = toJoinUrl(meetingId);
  // The pattern puts a space after three digits if another follows: 123456789 reads "123 456 789".
  return {
    meta: { provider, meetingId, operatorEmail: mailbox.account.email },
    joinUrl,
    bodyHtml: `<p><b>Pallwick meeting</b><br><a href="${joinUrl}">Join the meeting</a><br>Meeting ID: ${meetingId.replace(/(\d{3})(?=\d)/g, '$1 ')}</p>`,
  };
}
