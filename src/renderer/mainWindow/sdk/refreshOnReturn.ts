import { refreshData } from 'corvane-core-sdk';

const leastIntervalMs = 5 * 60_000;

/**
 * The service pushes changes to mails and events only. The other data that others may have changed is
 * loaded again when the user returns to the window. Returns a stop function.
 */
export function refreshOnReturn(): () => void {
  let refreshedAt = Date.now();
  function refresh() {
    if (Date.now() < refreshedAt + leastIntervalMs) return;
    refreshedAt = Date.now();
    refreshData();
  }
  window.addEventListener('focus', refresh);
  return () => window.removeEventListener('focus', refresh);
}
