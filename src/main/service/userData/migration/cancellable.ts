import { type EitherResult, ok } from 'corvane-err-utils';

/** How a long step ends: with its value, because somebody has cancelled it, or with an error. */
export type Cancellable<T> = EitherResult<
  { status: 'completed'; value: T } | { status: 'cancelled' }
>;

/** Checked between the small parts of a long step; true cancels it. */
export type IsCancellationRequested = () => Promise<boolean>;

export const cancelled = ok({ status: 'cancelled' as const });

export function completed<T>(value: T) {
  return ok({ status: 'completed' as const, value });
}
