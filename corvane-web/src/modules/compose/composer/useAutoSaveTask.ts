import { useCallback, useEffect, useEffectEvent, useState } from 'react';

/** Calls the latest `onSave` at an interval, between `start` and `stop`. */
export function useAutoSaveTask({
  intervalMs,
  onSave,
}: {
  intervalMs: number;
  onSave: () => void;
}) {
  const [isOn, setIsOn] = useState(false);
  const save = useEffectEvent(onSave);

  useEffect(() => {
    if (!isOn) return;
    const timer = setInterval(() => save(), intervalMs);
    return () => clearInterval(timer);
  }, [isOn, intervalMs]);

  return {
    start: useCallback(() => setIsOn(true), []),
    stop: useCallback(() => setIsOn(false), []),
  };
}
