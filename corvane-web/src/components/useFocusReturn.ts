import { useEffect, useState } from 'react';

/** Where each mounted holder will return the focus, oldest first. */
const holders = new Set<(Element | null)[]>();

/** Held weakly, since the element may be the last trace of a view that is long gone. */
let lastFocusOutsideMenus: WeakRef<Element> | undefined;

document.addEventListener('focusin', ({ target }) => {
  if (target instanceof Element && !target.closest('[role="menu"]')) {
    lastFocusOutsideMenus = new WeakRef(target);
  }
});

/**
 * Restores the previous focus when a component that holds it unmounts. A component that was opened
 * from a menu returns it to where it was before the menu; a dialog that replaces another one, to
 * where that one would have.
 */
export function useFocusReturn() {
  const [origins] = useState(() => [
    document.activeElement,
    lastFocusOutsideMenus?.deref() ?? null,
    ...([...holders].at(-1) ?? []),
  ]);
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
