import { useLifecycleTimeout } from 'corvane-component';
import { useMemo, useRef, useState } from 'react';

export const POPOVER_CLOSE_DELAY_MS = 120;

interface PopoverKeys {
  active?: string;
  closing?: string;
}

/** Keeps at most one panel open. A closed panel stays active until it has animated out. */
export function usePopoverManager(
  options: { closeDelay?: number; onCloseComplete?: (key: string) => void } = {},
) {
  const { closeDelay = POPOVER_CLOSE_DELAY_MS, onCloseComplete } = options;
  const startTimer = useLifecycleTimeout();
  const [keys, setKeys] = useState<PopoverKeys>({});
  // One click can open a panel and then reach the outside-click listener of the previous one.
  const latest = useRef(keys);

  return useMemo(() => {
    const update = (next: PopoverKeys) => {
      latest.current = next;
      setKeys(next);
    };
    return {
      activeKey: keys.active,
      hasActive: keys.active !== undefined,
      isOpen: (key: string) => keys.active === key,
      isClosing: (key: string) => keys.closing === key,
      open: (key: string) => update({ active: key }),
      /** With `onlyKey`, does nothing when another panel has been opened since. */
      close(onlyKey?: string) {
        const key = latest.current.active;
        if (key === undefined || (onlyKey !== undefined && onlyKey !== key)) return;
        update({ active: key, closing: key });
        startTimer(() => {
          const { active, closing } = latest.current;
          // The user has opened it again.
          if (active === key && closing !== key) return;
          update({
            active: active === key ? undefined : active,
            closing: closing === key ? undefined : closing,
          });
          onCloseComplete?.(key);
        }, closeDelay);
      },
    };
  }, [keys, startTimer, closeDelay, onCloseComplete]);
}

export type PopoverManager = ReturnType<typeof usePopoverManager>;

/** The same discipline for a single panel. */
export function useClosingPopover(
  options: { closeDelay?: number; onCloseComplete?: () => void } = {},
) {
  const startTimer = useLifecycleTimeout();
  const [open, setOpen] = useState(false);
  const [closing, setClosing] = useState(false);
  return {
    open,
    closing,
    setOpen,
    setClosing,
    openPopover: () => setOpen(true),
    closePopover() {
      setClosing(true);
      startTimer(() => {
        setOpen(false);
        setClosing(false);
        options.onCloseComplete?.();
      }, options.closeDelay ?? POPOVER_CLOSE_DELAY_MS);
    },
  };
}
