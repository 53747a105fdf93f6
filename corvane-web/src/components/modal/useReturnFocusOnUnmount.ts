import { useEffect, useState } from 'react';

/**
 * Restores the focus when a dialog is removed while it is open. One that is closed first restores
 * it by itself.
 */
export function useReturnFocusOnUnmount(): void {
  const [opener] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      if (document.activeElement !== document.body || !(opener instanceof HTMLElement)) return;
      opener.focus({ preventScroll: true });
    },
    [opener],
  );
}
