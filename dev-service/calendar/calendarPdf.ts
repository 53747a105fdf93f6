/*
 * Answers a download request with a PDF that has one line per event of a day, week or month. The
 * handler finds the signed-in mailbox first, then checks the query parameters, turns view and date
 * into a range of milliseconds, and prints the events under a heading that names the viewer.
 * Without a calendar it answers 401, and a query that fails the schema gets 400.
 */
import { jsonParse } from 'corvane-spec';
import { z } from 'zod';
import { json } from '../http/ServiceResponse.ts';
import { fileHeaders } from '../interfaces/files.ts';
import type { ServiceInterface } from '../interfaces/ServiceInterface.ts';
import { signedInMailbox } from '../ServiceContext.ts';
import { writePdf } from '../sample/writePdf.ts';
import { describeTime } from './wallClock.ts';
import { toRpcEvent } from './wireRecords.ts';

/**
 * `viewDate` arrives as JSON text inside a query parameter and `folders` as one comma-separated
 * string.
 */
const pdfQuery = z.object({
  userView: z.enum(['1', '2', '3']),
  viewDate: z
    .string()
    .transform((text) => jsonParse(text).value)
    .pipe(z.object({ y: z.int(), m: z.int().min(1).max(12), d: z.int().min(1).max(31) })),
  folders: z.string().transform((ids) => ids.split(',')),
});

/**
 * View '2' falls through to the week from Sunday. For Wednesday 3 July 2024, `sunday` is 3 - 3 =
 * 0, so the week runs from 30 June to midnight on 7 July.
 */
function getRange({ userView, viewDate: { y, m, d } }: z.output<typeof pdfQuery>) {
  // `Date` carries overflow over, so day 0, day 32 or month 13 need no special case.
  const at = (day: number, month = m) => new Date(y, month - 1, day).getTime();
  if (userView === '1') return { start: at(d), end: at(d + 1) };
  if (userView === '3') return { start: at(1), end: at(1, m + 1) };
  const sunday = d - new Date(at(d)).getDay();
  return { start: at(sunday), end: at(sunday + 7) };
}

/** A day, week or month as a PDF that lists its events. */
export const calendarPdf: ServiceInterface = (context) => [
  {
    method: 'GET',
    path: '/corvane/internalLinks/downloadCalendarPdf',
    handle(request) {
      const calendar = signedInMailbox(context, request)?.calendar;
      if (!calendar) return json({ message: 'Please sign in again.' }, 401);
      const { data: query } = pdfQuery.safeParse(Object.fromEntries(request.url.searchParams));
      if (!query) return json({ message: 'The view is not valid.' }, 400);
      const lines = calendar
        .listEvents(query.folders, getRange(query))
        .map((event) => toRpcEvent(calendar.viewer, event))
        .map(({ time, subject }) => `${describeTime(time)}  ${subject ?? ''}`);
      const body = writePdf([`Calendar of ${calendar.viewer}`, ...lines]);
      return { headers: fileHeaders('calendar.pdf', body.length, false), body };
    },
  },
];
