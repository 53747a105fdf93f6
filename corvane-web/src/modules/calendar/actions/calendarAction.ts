import type { EitherResult } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useShowError } from '#web/hooks/index.ts';

export type RunAction<Params> = (params: Params) => Promise<{ isSuccess: boolean }>;

/** A command. It shows its own failure, and has no `action` where it isn't allowed. */
export interface CalendarAction<Params> {
  title: string;
  action?: RunAction<Params>;
}

/** Returns a function that shows a failed result and turns any result into an action's outcome. */
export function useActionOutcome() {
  const showError = useShowError();
  return (result: EitherResult<unknown>, fallbackKey: ParseKeys) => {
    if (result.isErr()) showError(result.value, fallbackKey);
    return { isSuccess: result.isOk() };
  };
}
