/*
 * Turns one session id into that id plus its mails, sorted by descending timestamp, with the SDK's
 * detail model as the source; without an id there is no model and the result is undefined.
 */
import { useReactiveValue } from 'corvane-component';
import { useEffect, useMemo } from 'react';
import { useCoreSDK, useShowError } from '#web/hooks/index.ts';

/** The mails of the conversation that is expanded in the list, newest first. */
export function useExpandedSession(sessionId: string | undefined) {
  const { mailSDK } = useCoreSDK();
  const showError = useShowError();
  const model = useMemo(
    () => (sessionId ? mailSDK.getSessionDetailRM({ sessionId }) : undefined),
    [mailSDK, sessionId],
  );
  const { value } = useReactiveValue(model);
  const { detail, error } = (model && value) ?? {};

  // Once detail is there, a later error is not shown.
  const failure = detail ? undefined : error;
  useEffect(() => failure && showError(failure, 'misctext.loadFailed'), [failure, showError]);

  // Until detail arrives, mails is empty while the id is already set.
  return useMemo(() => {
    const mails = detail?.mailList.toSorted((a, b) => b.timestamp - a.timestamp) ?? [];
    return sessionId ? { id: sessionId, mails } : undefined;
  }, [sessionId, detail]);
}
