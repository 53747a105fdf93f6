import { useEffect, useState } from 'react';

const maxBatchSize = 100;

/** The first items of a list that has grown a lot, and more with each frame, so that keys get through. */
export function useGradualList<Item>(items: readonly Item[]): readonly Item[] {
  const [settled, setSettled] = useState(0);
  // The first items render together with whatever their paste starts.
  const batchSize = settled === 0 ? maxBatchSize / 2 : maxBatchSize;
  const shown = items.length > settled + batchSize ? items.slice(0, settled + batchSize) : items;
  const { length } = shown;
  // Early enough for single items never to wait for a frame.
  const isBehind = length < items.length || length < settled || length > settled + batchSize / 2;

  useEffect(() => {
    if (!isBehind) return;
    const frame = requestAnimationFrame(() => setSettled(length));
    return () => cancelAnimationFrame(frame);
  }, [isBehind, length]);
  return shown;
}
