import { useEffect, useState } from 'react';

/** Where a component takes the keyboard focus along as it goes, gives it back to where it was before. */
export function useFocusReturn() {
  const [before] = useState(() => document.activeElement);
  useEffect(
    () => () => {
      const isLost = document.activeElement === document.body;
      if (isLost && before instanceof HTMLElement) before.focus();
    },
    [before],
  );
}
