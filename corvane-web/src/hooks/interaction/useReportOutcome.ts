import type { EitherResult } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { useId } from 'react';
import { useUserAgent } from '../host/userAgent.ts';
import { type CommandResult, failed, succeeded } from './commandResult.ts';
import { useShowError } from './useShowError.tsx';

export interface OutcomeTexts {
  /** Left out where the row itself shows the change. */
  successText?: string;
  /** For an error without a message of its own. */
  failureKey: ParseKeys;
  /** Names what the operation was for, where others of its kind may run at the same time. */
  subject?: string;
}

/**
 * Returns a function that tells the user how an operation went and converts its result. The success of
 * another attempt takes the place of the failure.
 */
export function useReportOutcome() {
  const { message } = useUserAgent();
  const showError = useShowError();
  const id = useId();
  return (result: EitherResult<unknown>, texts: OutcomeTexts): CommandResult => {
    const failureToast = `${id} ${texts.subject}`;
    if (result.isErr()) {
      showError(result.value, texts.failureKey, failureToast);
      return failed;
    }
    message.destroy(failureToast);
    // One key, so that a quick series of commands doesn't pile up toasts.
    if (texts.successText) void message.success({ content: texts.successText, key: 'outcome' });
    return succeeded;
  };
}
