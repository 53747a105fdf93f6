import { z } from 'zod';
import type { Mailbox } from '../mailbox/openMailbox.ts';

const recordName = 'nextAnswer';

/** How the assistant's next answer differs from what it would write. */
export const answerPlan = z.object({
  content: z.string().optional(),
  /** Into how many pieces the answer is cut. */
  pieces: z.number().int().min(1).optional(),
  pauseMs: z.number().min(0).optional(),
  /**
   * What happens after half of the answer: the connection is cut, the service reports a failure, or
   * nothing more comes.
   */
  fault: z.enum(['hangUp', 'failure', 'stall']).optional(),
});

export type AnswerPlan = z.infer<typeof answerPlan>;

export function planAnswer({ records }: Mailbox, plan: AnswerPlan): void {
  records.write(recordName, plan);
}

/** A plan applies to one request. */
export function takeAnswerPlan({ records }: Mailbox): AnswerPlan {
  const plan = answerPlan.safeParse(records.read(recordName)).data;
  if (plan) records.write(recordName, null);
  return plan ?? {};
}
