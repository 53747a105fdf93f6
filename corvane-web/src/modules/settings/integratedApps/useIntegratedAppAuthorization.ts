/*
 * Runs an authorization flow as a small state machine. A start request prepares the flow and its
 * launch address, opening that address begins the polling, and each status response decides
 * whether a timer asks again or the flow has ended. The status shown is derived: before the page
 * has been opened it comes from the start request, afterwards from the latest poll outcome.
 * beginAuthorization has to be called first, since nothing starts on its own.
 */
import { usePromiseResource } from 'corvane-component';
import type { EitherResult } from 'corvane-err-utils';
import type { RequestResponse } from 'corvane-request-routes';
import { useEffect, useState } from 'react';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import {
  getAllowedLaunchUrl,
  resolveAuthorizationStatusOutcome,
  type StatusOutcome,
} from './authorizationRules.ts';

export type AuthorizationStatus = 'preparing' | 'startFailed' | 'prepared' | StatusOutcome['kind'];

/** One attempt at connecting an app: prepared here, approved in the browser, then polled. */
export function useIntegratedAppAuthorization(appCode: string) {
  const { requestClient, accountEndpoint } = useCoreSDK();
  const { openLinkExternal } = useUserAgent();
  const { resource: start, connectPromise } =
    usePromiseResource<EitherResult<RequestResponse<'StartIntegratedAppAuthorization'>>>();
  const [requestId, setRequestId] = useState<string>();
  /** Set once the authorisation page has been opened; a new object queries at once. */
  const [polled, setPolled] = useState<{ flowId: string }>();
  const [outcome, setOutcome] = useState<StatusOutcome['kind']>('poll');

  // Each new polled object runs this effect again and cancels the former round, even for the same
  // flow id. That is how a manual check asks at once and with a retry count of 0.
  useEffect(() => {
    if (!polled) return;
    let isCurrent = true;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const query = async (automaticRetryCount: number) => {
      const response = await requestClient.request('GetIntegratedAppAuthorization', polled);
      // Clearing the timer can't stop a request that is already under way, so an answer that
      // arrives after the cleanup is dropped here. Without this, an old flow could overwrite the
      // outcome of a new one.
      if (!isCurrent) return;
      const next = resolveAuthorizationStatusOutcome({ response, automaticRetryCount });
      setOutcome(next.kind);
      // The timer passes the next retry count to query as its argument, so the count lives in the
      // chain of calls and needs no state.
      if (next.kind === 'poll')
        timer = setTimeout(query, next.delayMs, next.nextAutomaticRetryCount);
    };
    void query(0);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [polled, requestClient]);

  const prepared = start?.data?.isOk() ? start.data.value : undefined;
  const flowId = prepared?.flow?.id;
  // An address that is not allowed becomes undefined, and the status then reads startFailed even
  // though the request succeeded.
  const launchUrl = getAllowedLaunchUrl(prepared?.launchUrl, accountEndpoint.apiOrigin);

  function poll(flowId: string) {
    setOutcome('poll');
    setPolled({ flowId });
  }

  // Clearing polled ends any running poll through the effect's cleanup and makes the status follow
  // the start request again. The id is remembered so that a retry can repeat it.
  function beginAuthorization(id: string) {
    setPolled(undefined);
    setRequestId(id);
    connectPromise(() =>
      requestClient.request('StartIntegratedAppAuthorization', { appCode, requestId: id }),
    );
  }

  function getStatus(): AuthorizationStatus {
    if (polled) return outcome;
    if (!start?.data) return 'preparing';
    return flowId && launchUrl ? 'prepared' : 'startFailed';
  }

  return {
    status: getStatus(),
    beginAuthorization,
    openAuthorizationPage() {
      // Does nothing before the flow is prepared, and the check on polled keeps a second click
      // from opening the page twice.
      if (!flowId || !launchUrl || polled) return;
      openLinkExternal({ url: launchUrl });
      poll(flowId);
    },
    // The retry depends on how far the attempt got: a failed start is repeated under its id, a
    // failed flow is replaced under a new id, and otherwise the existing flow is polled again.
    retryAuthorization() {
      // The same id can't create a second flow when only the response was lost.
      if (!polled) beginAuthorization(requestId ?? crypto.randomUUID());
      else if (outcome === 'failed') beginAuthorization(crypto.randomUUID());
      else poll(polled.flowId);
    },
  };
}
