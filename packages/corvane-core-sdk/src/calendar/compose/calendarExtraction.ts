/*
 * Reads event fields from JSON text that may still be cut off. Text that parses and fits the shape
 * is returned as it is; otherwise patterns pick out the flag and those text fields that have
 * arrived in full.
 */
import { jsonParse } from 'corvane-spec';
import * as z from 'zod/mini';

const text = z.optional(z.string());
const extractionShape = z.object({
  isCalendarMail: z.boolean(),
  subject: text,
  location: text,
  startTime: text,
  endTime: text,
});

export type CalendarExtraction = z.infer<typeof extractionShape>;

const textFields = ['subject', 'location', 'startTime', 'endTime'] as const;

/** Reads the event that the assistant finds in a mail, while it is still writing it. */
export function tryParsePartialContent(received: string): Partial<CalendarExtraction> | undefined {
  const json = jsonParse(received);
  const complete = json.isOk() ? extractionShape.safeParse(json.value).data : undefined;
  if (complete) return complete;
  if (!received.trim().startsWith('{')) return undefined;

  const found: Partial<CalendarExtraction> = {};
  const flag = /"?isCalendarMail"?\s*:\s*(true|false)/.exec(received)?.[1];
  if (flag) found.isCalendarMail = flag === 'true';
  for (const field of textFields) {
    // The closing quote is required, so a value cut off after "Tide re" is not reported yet. An
    // escaped quote does not end the value.
    const match = new RegExp(String.raw`"${field}"\s*:\s*"((?:[^"\\]|\\[\s\S])*)"`).exec(received);
    if (match?.[1] !== undefined) found[field] = match[1].replace(/\\([\s\S])/g, '$1');
  }
  return Object.keys(found).length > 0 ? found : undefined;
}
