import { useEffect, useRef } from 'react';

/**
 * Returns a function to call when a save starts. The element that has the focus then loses it while
 * the form is disabled, and gets it back after a refused save.
 */
export function useFocusAfterSave(isSaving: boolean): () => void {
  const focused = useRef<Element>(null);
  useEffect(() => {
    if (!isSaving && focused.current instanceof HTMLElement) focused.current.focus();
  }, [isSaving]);
  return () => {
    focused.current = document.activeElement;
  };
}
