import { type RefObject, useEffect, useEffectEvent } from 'react';

/** Calls back at most once per frame after the element's size has changed. */
export function useResizeObserver(target: RefObject<Element | null>, onResize: () => void): void {
  const handleResize = useEffectEvent(onResize);
  useEffect(() => {
    const observer = new ResizeObserver(() => handleResize());
    if (target.current) observer.observe(target.current);
    return () => observer.disconnect();
  }, [target]);
}
