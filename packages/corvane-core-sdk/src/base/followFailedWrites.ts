import { getRequestEffect, getWriteTargets, type RequestKey } from 'corvane-interface';
import type { RequestClient, RequestRecord } from 'corvane-request-routes';
import { startTimer } from 'corvane-utils';

/** Of the models whose data writes change. */
const refreshes = new Set<() => void>();

/** They are frequent, and change none of these models. */
const otherWrites: ReadonlySet<RequestKey> = new Set([
  'MailSaveMail',
  'MailSendMail',
  'MailOperateMails',
  'MailProcessReceipt',
  'ReportUserBehavior',
]);

/** One refresh covers all writes that fail together, after their callers have reverted them. */
const refreshDelayMs = 50;
/** A service in trouble is not asked for everything at each failure. */
const leastIntervalMs = 5000;
let isDue = false;
let refreshedAt = Number.NEGATIVE_INFINITY;

/**
 * Calls `refresh` after a write has failed. The change may have been made all the same, if only the
 * response got lost, or it was refused because what is shown is outdated. Returns an unsubscribe function.
 */
export function onFailedWrite(refresh: () => void): () => void {
  refreshes.add(refresh);
  return () => void refreshes.delete(refresh);
}

/** Loads what `onFailedWrite` follows again, since others may have changed it. */
export function refreshData(): void {
  for (const refresh of [...refreshes]) refresh();
}

/** Returns the same client, whose failed writes call the subscribers of `onFailedWrite`. */
export function reportFailedWrites(client: RequestClient): RequestClient {
  return {
    ...client,
    async request(key, parameters) {
      const response = await client.request(key, parameters);
      if (response.isErr() && isFollowed(key, parameters) && !isDue) {
        isDue = true;
        const delayMs = Math.max(refreshDelayMs, refreshedAt + leastIntervalMs - Date.now());
        startTimer(() => {
          isDue = false;
          refreshedAt = Date.now();
          refreshData();
        }, delayMs);
      }
      return response;
    },
  };
}

/** A failed load that counted as a write would repeat itself, and all others, without end. */
function isFollowed(key: RequestKey, parameters: RequestRecord): boolean {
  const effect = getRequestEffect(key, parameters);
  if (effect === 'read' || otherWrites.has(key)) return false;
  // Those that nothing can contradict change nothing that a list or a form shows.
  return effect === 'write' || getWriteTargets(key, parameters).length > 0;
}
