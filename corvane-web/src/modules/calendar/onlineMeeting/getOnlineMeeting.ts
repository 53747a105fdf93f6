/*
 * Looks up an online meeting and lets callers who ask for it at the same time wait for one
 * promise. The lookups are grouped by request client, then by provider and meeting id.
 */
import type { EitherResult } from 'corvane-err-utils';
import type { RequestClient, RequestParameters, RequestResponse } from 'corvane-request-routes';

type Lookup = Promise<EitherResult<RequestResponse<'OnlineMeetingGet'>['meeting']>>;

/**
 * Weak keys let a client be collected together with its map.
 */
const lookupsInFlight = new WeakMap<RequestClient, Map<string, Lookup>>();

/** Concurrent lookups of one meeting in one account share a request. Nothing is cached. */
export function getOnlineMeeting({
  requestClient,
  input,
}: {
  requestClient: RequestClient;
  input: RequestParameters<'OnlineMeetingGet'>;
}): Lookup {
  const lookups = lookupsInFlight.get(requestClient) ?? new Map<string, Lookup>();
  lookupsInFlight.set(requestClient, lookups);
  const key = JSON.stringify([input.provider, input.meetingId]);
  // `finally` runs after success and failure alike, and not before the `set` below, so no settled
  // lookup stays behind.
  const lookup =
    lookups.get(key) ??
    requestClient
      .request('OnlineMeetingGet', input)
      .then((response) => response.applyOnOk(({ meeting }) => meeting))
      .finally(() => lookups.delete(key));
  lookups.set(key, lookup);
  return lookup;
}
