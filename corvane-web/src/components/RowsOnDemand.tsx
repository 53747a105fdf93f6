import { type ReactElement, useEffect, useRef, useState } from 'react';
import { styled } from 'styled-components';

const batchSize = 100;
const loadAheadPx = 320;

/** Lies over the last rows, so that the next ones are there before a key or the pointer needs them. */
const End = styled.div.attrs({ 'aria-hidden': true })`
  width: 100%;
  height: ${loadAheadPx}px;
  margin-top: -${loadAheadPx}px;
  pointer-events: none;
`;

/** Mounts the rows of a list as it is scrolled. The row with `currentKey` is there from the start. */
export function RowsOnDemand({ rows, currentKey }: { rows: ReactElement[]; currentKey?: string }) {
  const [limit, setLimit] = useState(batchSize);
  const end = useRef<HTMLDivElement>(null);
  const currentIndex = currentKey ? rows.findIndex(({ key }) => key === currentKey) : -1;
  const count = Math.max(limit, currentIndex + batchSize / 2);
  const hasMore = rows.length > count;

  useEffect(() => {
    if (!end.current || !hasMore) return;
    const observer = new IntersectionObserver((changes) => {
      if (changes.at(-1)?.isIntersecting) setLimit(count + batchSize);
    });
    observer.observe(end.current);
    return () => observer.disconnect();
  }, [hasMore, count]);

  return (
    <>
      {rows.slice(0, count)}
      {hasMore && <End ref={end} />}
    </>
  );
}
