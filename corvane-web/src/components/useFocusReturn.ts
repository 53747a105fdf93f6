import { useEffect, useState } from 'react';

/** Where each mounted holder will return the focus, oldest first. */
const holders = new Set<(Element | null)[]>();

/**
 * Restores the previous focus when a component that holds it unmounts. A dialog that replaces
 * another one returns it to where that one would have.
 */
export function useFocusReturn() {
  const [origins] = useState(() => [document.activeElement, ...([...holders].at(-1) ?? [])]);
  useEffect(() => {
    holders.add(origins);
    return () => {
      holders.delete(origins);
      const origin = origins.find((element) => element?.isConnected && element !== document.body);
      const isLost = document.activeElement === document.body;
      if (isLost && origin instanceof HTMLElement) origin.focus();
    };
  }, [origins]);
}
