import { useEffect, useRef } from 'react';

/**
 * Returns a function to call when a save starts. The element that has the focus then loses it while
 * the form is disabled, and gets it back after a refused save, unless the user has gone on elsewhere.
 */
export function useFocusAfterSave(isSaving: boolean): () => void {
  const focused = useRef<Element>(null);
  useEffect(() => {
    const { current: element } = focused;
    const isFree = document.activeElement?.contains(element) ?? true;
    if (!isSaving && isFree && element instanceof HTMLElement) element.focus();
  }, [isSaving]);
  return () => {
    focused.current = document.activeElement;
  };
}
