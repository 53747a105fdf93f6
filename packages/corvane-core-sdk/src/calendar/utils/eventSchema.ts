import * as z from 'zod/mini';

const date = z.object({ y: z.number(), m: z.number(), d: z.number() });

/** What the conversion of an event cannot do without. */
export const eventSchema = z.object({
  id: z.string(),
  primaryId: z.string(),
  time: z.object({
    start: date,
    end: date,
    timeZone: z.object({ id: z.string(), offset: z.number() }),
  }),
});
