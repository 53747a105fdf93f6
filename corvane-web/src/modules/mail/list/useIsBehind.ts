import type { MailListQueryParams } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';

/** Most folders have their first rows within this time, and need no placeholder before them. */
const placeholderDelayMs = 150;

/**
 * Whether to go on showing the previous folder's list. The sidebar gets its new selection first, and
 * the list follows in the next task, at best with its rows.
 *
 * This isn't a deferred value, because React renders these in short slices with frames between them,
 * which takes twice as long.
 */
export function useIsBehind(query: MailListQueryParams, isLoading: boolean): boolean {
  const [selectedQuery, setSelectedQuery] = useState(query);
  const [readyQuery, setReadyQuery] = useState(query);
  const isWaiting = isLoading && readyQuery !== query;
  if (!isLoading && readyQuery !== query) setReadyQuery(query);
  useEffect(() => {
    const timer = setTimeout(() => setSelectedQuery(query));
    return () => clearTimeout(timer);
  }, [query]);
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setReadyQuery(query), placeholderDelayMs);
    return () => clearTimeout(timer);
  }, [isWaiting, query]);
  return selectedQuery !== query || isWaiting;
}
