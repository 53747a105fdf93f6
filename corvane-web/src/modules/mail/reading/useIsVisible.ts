/*
 * Follows one element with an observer that starts a timer when it comes into view and cancels it
 * when it leaves.
 */
import { useEffect, useState } from 'react';

/** Whether the element given to the setter has been on screen for `dwellMs` and still is. */
export function useIsVisible({ isEnabled = true, dwellMs = 0, initial = false } = {}) {
  // Held in state, not in a ref, so that attaching another element runs the effect again.
  const [element, setElement] = useState<Element | null>(null);
  const [isVisible, setIsVisible] = useState(initial);
  useEffect(() => {
    if (!element || !isEnabled) return;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const observer = new IntersectionObserver((entries) => {
      clearTimeout(timer);
      // One call can bring several entries; the last is the newest.
      if (entries.at(-1)?.isIntersecting) timer = setTimeout(setIsVisible, dwellMs, true);
      else setIsVisible(false);
    });
    observer.observe(element);
    return () => {
      observer.disconnect();
      clearTimeout(timer);
      setIsVisible(initial);
    };
  }, [element, isEnabled, dwellMs, initial]);
  return [isVisible, setElement] as const;
}
