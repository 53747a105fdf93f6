import { useEffect, useRef } from 'react';

/** Reports a view's first render and each later one to the calendar's owner. */
export function useViewLifecycle(props: { onViewDidMount?(): void; onViewDidUpdate?(): void }) {
  const isMounted = useRef(false);
  useEffect(() => {
    if (isMounted.current) props.onViewDidUpdate?.();
    else props.onViewDidMount?.();
    isMounted.current = true;
  });
}
