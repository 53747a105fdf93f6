/*
 * Wraps a change so that its outcome reaches the mailbox's activity log. The factory fixes the
 * activity, and each handler made from it adds a summary, a parameter shape and the change itself.
 * A success is logged after the change has finished, a ServiceRefusal is logged as a failure, and
 * errors go on to the caller either way.
 */
import type { UserActivity } from 'corvane-request-routes';
import { z } from 'zod';
import { delegateOf } from '../../ServiceContext.ts';
import { ServiceRefusal } from '../../ServiceRefusal.ts';
import { logActivities } from '../../settings/activityLog.ts';
import { type Call, type Handler, handler } from '../Handler.ts';

/**
 * Both values are non-empty strings and so truthy; compare with '1' instead of testing the flag
 * itself.
 */
export const numericFlag = z.enum(['0', '1']);

/**
 * Returns a handler factory for changes that the operation log records, also when they are refused.
 * With `isForOwner`, colleagues who may open the mailbox can't make them.
 */
export function writeHandler(activity: UserActivity, { isForOwner = false } = {}) {
  return <Shape extends z.ZodRawShape, Body>(
    summary: string,
    shape: Shape,
    handle: (parameters: z.output<z.ZodObject<Shape>>, call: Call) => Body | Promise<Body>,
  ): Handler<Body> =>
    handler(shape, async (parameters, call) => {
      try {
        // Checked inside the try block, so that a colleague's refused attempt is logged too.
        if (isForOwner && delegateOf(call, call)) {
          throw new ServiceRefusal('delegate.forbidden', 'Only the owner can change this.');
        }
        const body = await handle(parameters, call);
        logActivities(call.mailbox, [{ activity, summary }]);
        // A change that returns nothing answers with an empty object.
        return body ?? ({} as Body);
      } catch (error) {
        // Other errors are rethrown without an entry in the log.
        if (error instanceof ServiceRefusal) {
          logActivities(call.mailbox, [
            {
              activity,
              summary,
              isSuccess: false,
              errorMessage: error.tell(call.sampleLanguage.say),
            },
          ]);
        }
        throw error;
      }
    });
}
