/*
 * Restricts calendar requests to the caller's own store and runs their work in one calendar
 * transaction. The owner is checked first, on the raw parameters; only then are the handler's own
 * parameters validated and its function called.
 */
import { QueryMimeItemsStorageTypes } from 'corvane-interface';
import { z } from 'zod';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { type Call, type Handler, handler, jsonText } from '../Handler.ts';

const store = z.object({
  storageOwner: z.string(),
  storageType: z.literal(QueryMimeItemsStorageTypes.Calendar),
});

export const opTarget = jsonText(z.object({ items: z.array(z.string()).min(1) }));

/** Creates a handler for a request that names the caller's own calendar store. */
export function calendarHandler<Shape extends z.ZodRawShape, Body>(
  shape: Shape,
  handle: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => Body,
): Handler<Body> {
  const inner = handler(shape, (parameters, call) =>
    call.calendars.transaction(() => handle(parameters, call)),
  );
  const checked: Handler<Body> = (parameters, call) => {
    // The store fields are parsed separately, so handlers needn't repeat them in their shapes.
    // Only the requested owner is lowercased, so the comparison relies on the account's address
    // being lowercase already.
    if (store.parse(parameters).storageOwner.toLowerCase() !== call.mailbox.account.email) {
      throw new ServiceRefusal('calendar.accessDenied', 'These calendars belong to someone else.');
    }
    return inner(parameters, call);
  };
  return Object.assign(checked, { storageType: QueryMimeItemsStorageTypes.Calendar });
}
