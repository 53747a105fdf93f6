import type { BasicError } from 'corvane-err-utils';
import type { ParseKeys } from 'i18next';
import { type CommandResult, failed, useShowError } from '#web/hooks/index.ts';

/** What a button in a system mail does. `action` is absent where the host lacks the feature. */
export interface BodyLinkAction {
  action?: (click: { node: Element }) => Promise<CommandResult>;
}

/** Returns a function that shows an error, or an error code, and returns the failed outcome. */
export function useFailAction() {
  const showError = useShowError();
  return (error: BasicError | string, textKey: ParseKeys) => {
    const reason = 'A button in a mail body could not be used.';
    showError(typeof error === 'string' ? { code: error, reason } : error, textKey);
    return failed;
  };
}
