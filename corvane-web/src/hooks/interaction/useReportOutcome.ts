import type { EitherResult } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useUserAgent } from '../host/userAgent.ts';
import { type CommandResult, failed, succeeded } from './commandResult.ts';
import { useShowError } from './useShowError.tsx';

export interface OutcomeTexts {
  /** Left out where the row itself shows the change. */
  successText?: string;
  /** For an error without a message of its own. */
  failureKey: ParseKeys;
}

/** Returns a function that tells the user how an operation went and converts its result. */
export function useReportOutcome() {
  const { message } = useUserAgent();
  const showError = useShowError();
  return (result: EitherResult<unknown>, texts: OutcomeTexts): CommandResult => {
    if (result.isErr()) {
      showError(result.value, texts.failureKey);
      return failed;
    }
    // One key, so that a quick series of commands doesn't pile up toasts.
    if (texts.successText)
      void message.success({ content: texts.successText, key: 'mail-command' });
    return succeeded;
  };
}
