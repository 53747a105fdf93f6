import { type RefObject, useLayoutEffect, useRef } from 'react';

/**
 * Locks the element that takes the ref while its form is being saved: what is typed then would be
 * lost when the form closes. After a failure, the focus returns to where it was.
 */
export function useSaveLock(isSaving: boolean): RefObject<HTMLDivElement | null> {
  const fields = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => {
    const { current: element } = fields;
    if (!isSaving || !element) return;
    const { activeElement } = document;
    element.inert = true;
    return () => {
      element.inert = false;
      const isFocusFree =
        document.activeElement === null || document.activeElement === document.body;
      if (isFocusFree && activeElement instanceof HTMLElement) activeElement.focus();
    };
  }, [isSaving]);
  return fields;
}
