/*
 * Keeps the number of event rows per week in step with the space available. It measures before
 * paint when the number of weeks changes, and again when the container resizes or the page becomes
 * visible. The caller must attach the returned ref to a row that renders the measuring sample.
 */
import {
  type RefObject,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { DateContentRowHandle } from '../row/DateContentRow.tsx';
import { useResizeObserver } from '../utils/useResizeObserver.ts';

/** Measures how many event rows fit into a week. Until then the limit is 0. */
export function useRowLimit(container: RefObject<Element | null>, weekCount: number) {
  const measuredRow = useRef<DateContentRowHandle>(null);
  const [rowLimit, setRowLimit] = useState(0);

  function measureRowLimit() {
    const limit = measuredRow.current?.getRowLimit();
    // A hidden row yields no limit, and the last known one then stays in force.
    if (limit) setRowLimit(limit);
  }
  const measure = useEffectEvent(measureRowLimit);

  useLayoutEffect(() => {
    if (weekCount > 0) measure();
  }, [weekCount]);
  useResizeObserver(container, measureRowLimit);
  useEffect(() => {
    const onVisibilityChange = () => document.hidden || measure();
    document.addEventListener('visibilitychange', onVisibilityChange);
    return () => document.removeEventListener('visibilitychange', onVisibilityChange);
  }, []);

  return { rowLimit, measuredRow };
}
