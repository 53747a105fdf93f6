import { type ReactNode, Suspense, useEffectEvent, useLayoutEffect, useRef } from 'react';

function EscapeListener({ onEscape }: { onEscape: (event: KeyboardEvent) => void }) {
  const handleEscape = useEffectEvent(onEscape);
  useLayoutEffect(() => {
    const listener = new AbortController();
    const handleKey = (event: KeyboardEvent) => event.key === 'Escape' && handleEscape(event);
    window.addEventListener('keydown', handleKey, { capture: true, signal: listener.signal });
    return () => listener.abort();
  }, []);
  return null;
}

function MountListener({ onMount }: { onMount: () => void }) {
  const handleMount = useEffectEvent(onMount);
  useLayoutEffect(() => handleMount(), []);
  return null;
}

/** Around a dialog whose code may have to load. Until it has, Escape cancels it and closes nothing else. */
export function DialogSuspense({
  fallback,
  onCancel,
  children,
}: {
  fallback?: ReactNode;
  onCancel: () => void;
  children: ReactNode;
}) {
  /** A dialog can wait for more code later, with what was typed into it. */
  const wasShown = useRef(false);
  function cancel(event: KeyboardEvent) {
    if (wasShown.current) return;
    event.preventDefault();
    event.stopImmediatePropagation();
    onCancel();
  }
  return (
    <Suspense
      fallback={
        <>
          {fallback}
          <EscapeListener onEscape={cancel} />
        </>
      }
    >
      {children}
      <MountListener
        onMount={() => {
          wasShown.current = true;
        }}
      />
    </Suspense>
  );
}
