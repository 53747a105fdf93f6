import { useEffect, useMemo, useState } from 'react';
import { callSingleton, hasSingleton, type SharedTooltipProps } from './TooltipSingleton.tsx';

let tooltipCount = 0;

/** A trigger's way to the page's tooltip. */
export function useSingleton() {
  // Unique in the page, which may have several component trees.
  const [id] = useState(() => `vl-tooltip-${++tooltipCount}`);
  const handle = useMemo(
    () => ({
      enter(props: SharedTooltipProps) {
        callSingleton((singleton) => {
          if (!props.disabled) singleton.handleEnter(id, props);
        });
      },
      leave() {
        if (hasSingleton()) callSingleton((singleton) => singleton.handleLeave(id));
      },
      update(props: SharedTooltipProps) {
        callSingleton((singleton) => singleton.handleUpdate(id, props));
      },
    }),
    [id],
  );
  useEffect(() => handle.leave, [handle]);
  return handle;
}
