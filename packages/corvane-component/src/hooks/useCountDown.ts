import { useEffect, useRef, useState } from 'react';

/** Counts whole seconds down to 0. */
export function useCountDown() {
  const [remainingSeconds, setRemainingSeconds] = useState(0);
  const timer = useRef<ReturnType<typeof setInterval>>(undefined);
  const isUnmounted = useRef(false);

  useEffect(() => {
    isUnmounted.current = false;
    return () => {
      isUnmounted.current = true;
      clearInterval(timer.current);
    };
  }, []);

  const stop = () => {
    clearInterval(timer.current);
    setRemainingSeconds(0);
  };

  const start = (seconds: number, onEnd?: () => void) => {
    // The request that a count-down follows may end after the component is gone.
    if (seconds <= 0 || isUnmounted.current) return;
    clearInterval(timer.current);
    let remaining = seconds;
    setRemainingSeconds(remaining);
    timer.current = setInterval(() => {
      remaining -= 1;
      if (remaining > 0) {
        setRemainingSeconds(remaining);
        return;
      }
      // Ended before the callback, which may start the next count-down or throw.
      stop();
      onEnd?.();
    }, 1000);
  };

  return { start, stop, remainingSeconds };
}
