/*
 * Drives a hover panel with three states: leaving the trigger starts a delayed close, and entering
 * the trigger or panel in time cancels it through the effect's cleanup.
 */
import { useEffect, useMemo, useState } from 'react';

/** A panel that is open while the pointer is over its trigger or over the panel itself. */
export function useFlyoutOutPanelHelper({
  enabled,
  triggerLeaveDelayCloseTimeoutMs,
}: {
  enabled: boolean;
  triggerLeaveDelayCloseTimeoutMs: number;
}) {
  const [state, setState] = useState<'closed' | 'open' | 'closing'>('closed');
  // Resetting during render makes a panel that is enabled again start closed.
  if (!enabled && state !== 'closed') setState('closed');

  useEffect(() => {
    if (state !== 'closing') return;
    const timer = setTimeout(() => setState('closed'), triggerLeaveDelayCloseTimeoutMs);
    return () => clearTimeout(timer);
  }, [state, triggerLeaveDelayCloseTimeoutMs]);

  const controls = useMemo(() => {
    const open = () => setState('open');
    const close = () => setState('closed');
    // Only an open panel may start closing; a closed one would otherwise reappear until the timer
    // ended.
    const closeSoon = () => setState((last) => (last === 'open' ? 'closing' : last));
    return {
      close,
      triggerProps: { onPointerEnter: open, onPointerLeave: closeSoon },
      panelProps: { onPointerEnter: open, onPointerLeave: close },
    };
  }, []);
  return { ...controls, isOpen: enabled && state !== 'closed' };
}
