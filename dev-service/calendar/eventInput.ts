import { CalendarEventRecurrenceRuleFreq } from 'corvane-interface';
import type { RpcEventTime } from 'corvane-request-routes';
import { z } from 'zod';
import { composedMail } from '../compose/composedMail.ts';
import { toWallMs } from './wallClock.ts';

const within = (min: number, max: number) => z.number().int().min(min).max(max);
const nonZero = (limit: number) => within(-limit, limit).refine((value) => value !== 0);

const date = z.object({ y: within(1900, 9999), m: within(1, 12), d: within(1, 31) });
export const dateTime = date.extend({ hr: within(0, 23), min: within(0, 59), sec: within(0, 59) });
export const zone = z.object({ id: z.string().min(1), offset: z.number() });

const rule = z
  .strictObject({
    freq: z.enum(CalendarEventRecurrenceRuleFreq),
    userFreq: z.enum(CalendarEventRecurrenceRuleFreq).optional(),
    interval: within(1, 999),
    weekStart: within(0, 6).optional(),
    count: within(1, 9999).optional(),
    until: date.optional(),
    byWeekdayList: z
      .array(z.object({ weekday: within(0, 6), number: within(-53, 53).optional() }))
      .min(1)
      .optional(),
    byMonthDayList: z.array(nonZero(31)).optional(),
    byMonthList: z.array(within(1, 12)).optional(),
    bySetPos: z.array(nonZero(366)).optional(),
  })
  .transform(({ count, until, byMonthDayList, ...rest }) => ({
    ...rest,
    userFreq: rest.userFreq ?? rest.freq,
    byMonthdayList: byMonthDayList,
    hasCount: count !== undefined,
    computedCount: count,
    hasUntil: until !== undefined,
    computedUntil: until,
  }));

/** An event's time as clients send it, converted to the form in which the service returns it. */
export const eventTime = z
  .object({
    start: dateTime,
    end: dateTime,
    allDay: z.boolean(),
    timeZone: zone,
    recurrence: z.boolean().default(false),
    recurrenceRule: rule.optional(),
  })
  // When the clocks go back, an end may read up to an hour earlier than its start.
  .refine(({ start, end }) => toWallMs(end) >= toWallMs(start) - 3_600_000, 'ends before it starts')
  .transform(
    ({ recurrence, recurrenceRule, ...time }): RpcEventTime =>
      recurrence && recurrenceRule ? { ...time, recurrence, recurrenceRule } : time,
  );

const attendee = z.object({ email: z.string().min(1), displayName: z.string().default('') });
const attendees = z.array(attendee).max(500).default([]);

/** The `itemData` of a saved event. */
export const eventInput = z.object({
  /** The event, series or occurrence to change. */
  id: z.string().optional(),
  /** Chosen by the client for a new event, so that a repeated save doesn't create a second one. */
  uid: z
    .string()
    .regex(/^[\w.@-]+$/)
    .optional(),
  folderId: z.string(),
  method: z.enum(['PUBLISH', 'REQUEST']),
  subject: z.string().max(1000).default(''),
  location: z.string().default(''),
  body: z.string().default(''),
  html: z.boolean().default(true),
  time: eventTime,
  organizer: attendee.optional(),
  required: attendees,
  optional: attendees,
  meetingRoom: attendees,
  /** A change without it keeps the reminder. */
  alarmList: z.array(z.object({ duration: z.number().max(0) })).optional(),
  attachList: composedMail.shape.attachList,
  bigAttachList: composedMail.shape.bigAttachList,
  newExtend: z.record(z.string(), z.string()).default({}),
});

export type EventInput = z.output<typeof eventInput>;
