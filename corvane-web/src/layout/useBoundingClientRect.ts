import { type RefObject, useCallback, useLayoutEffect, useState } from 'react';

/** An element's rectangle in the viewport, measured again whenever its size changes. */
export function useBoundingClientRect(ref: RefObject<Element | null>) {
  const [rect, setRect] = useState<DOMRect>();
  const reload = useCallback(() => setRect(ref.current?.getBoundingClientRect()), [ref]);

  useLayoutEffect(() => {
    if (!ref.current) return;
    const observer = new ResizeObserver(reload);
    observer.observe(ref.current);
    return () => observer.disconnect();
  }, [ref, reload]);

  return { rect, reload };
}
