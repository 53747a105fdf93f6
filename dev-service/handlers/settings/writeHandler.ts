import type { UserActivity } from 'corvane-request-routes';
import { z } from 'zod';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { logActivities } from '../../settings/activityLog.ts';
import { type Call, type Handler, handler } from '../Handler.ts';

export const numericFlag = z.enum(['0', '1']);

/** Returns a handler factory for changes that the operation log records, also when they are refused. */
export function writeHandler(activity: UserActivity) {
  return <Shape extends z.ZodRawShape, Body>(
    summary: string,
    shape: Shape,
    handle: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => Body | Promise<Body>,
  ): Handler<Body> =>
    handler(shape, async (parameters, call) => {
      try {
        const body = await handle(parameters, call);
        logActivities(call.mailbox, [{ activity, summary }]);
        return body ?? ({} as Body);
      } catch (error) {
        if (error instanceof ServiceRefusal) {
          logActivities(call.mailbox, [
            { activity, summary, isSuccess: false, errorMessage: error.message },
          ]);
        }
        throw error;
      }
    });
}
