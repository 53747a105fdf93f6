import type { MailListQueryParams } from 'corvane-core-sdk';
import { useEffect, useState } from 'react';

/** Most folders have their first rows within this time, and need no placeholder before them. */
const placeholderDelayMs = 150;

/** A hidden window paints nothing. */
const paintTimeoutMs = 100;

/** Calls back once the current state of the page is on screen. Returns a function that cancels it. */
function afterPaint(callback: () => void): () => void {
  const timers = [setTimeout(callback, paintTimeoutMs)];
  const frame = requestAnimationFrame(() => timers.push(setTimeout(callback)));
  return () => {
    cancelAnimationFrame(frame);
    timers.forEach(clearTimeout);
  };
}

/**
 * Whether to go on showing the previous folder's list. The sidebar shows its new selection first, and
 * the list follows, at best with its rows.
 *
 * That isn't a deferred value: React renders these in short slices, with a frame after each, which
 * takes twice as long in all.
 */
export function useIsBehind(query: MailListQueryParams, isLoading: boolean): boolean {
  const [paintedQuery, setPaintedQuery] = useState(query);
  const [readyQuery, setReadyQuery] = useState(query);
  const isWaiting = isLoading && readyQuery !== query;
  if (!isLoading && readyQuery !== query) setReadyQuery(query);
  useEffect(() => afterPaint(() => setPaintedQuery(query)), [query]);
  useEffect(() => {
    if (!isWaiting) return;
    const timer = setTimeout(() => setReadyQuery(query), placeholderDelayMs);
    return () => clearTimeout(timer);
  }, [isWaiting, query]);
  return paintedQuery !== query || isWaiting;
}
