import { type ReactNode, useEffect, useRef, useState } from 'react';

export const placeholderHeights = { collapsed: 48, expanded: 240 };

/** Calls back when the element first nears the screen. Returns a function that stops observing. */
export type Observe = (element: Element, onVisible: () => void) => () => void;

/** One observer for all the cards of a conversation. */
export function useSharedVisibilityObserver(): Observe {
  const [observe] = useState((): Observe => {
    const callbacks = new Map<Element, () => void>();
    const observer = new IntersectionObserver(
      (entries) => {
        for (const { isIntersecting, target } of entries)
          if (isIntersecting) callbacks.get(target)?.();
      },
      { scrollMargin: '120px' },
    );
    return (element, onVisible) => {
      callbacks.set(element, onVisible);
      observer.observe(element);
      return () => {
        callbacks.delete(element);
        observer.unobserve(element);
      };
    };
  });
  return observe;
}

/** Renders its card once it has been on screen, and keeps it from then on. */
export function SessionMailContent({
  label,
  expanded,
  observe,
  forceVisible,
  children,
}: {
  /** Names the card until it is rendered. */
  label: string;
  expanded: boolean;
  observe: Observe;
  forceVisible: boolean;
  children: ReactNode;
}) {
  const [wasVisible, setWasVisible] = useState(forceVisible);
  if (forceVisible && !wasVisible) setWasVisible(true);
  const placeholder = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (wasVisible || !placeholder.current) return;
    return observe(placeholder.current, () => setWasVisible(true));
  }, [wasVisible, observe]);

  if (wasVisible) return children;
  const height = placeholderHeights[expanded ? 'expanded' : 'collapsed'];
  return <div ref={placeholder} role="img" aria-label={label} style={{ height }} />;
}
