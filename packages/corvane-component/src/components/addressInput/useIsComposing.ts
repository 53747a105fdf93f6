import { type RefObject, useCallback, useEffect, useRef } from 'react';

/** Tells at any moment whether an input method is composing in a text field. */
export function useIsComposing(field: RefObject<Element | null>): () => boolean {
  const isComposing = useRef(false);

  // Bound for as long as the field lives: a composition can begin before the focus event arrives.
  useEffect(() => {
    isComposing.current = false;
    const begin = () => {
      isComposing.current = true;
    };
    const end = () => {
      isComposing.current = false;
    };
    const element = field.current;
    element?.addEventListener('compositionstart', begin);
    element?.addEventListener('compositionupdate', begin);
    element?.addEventListener('compositionend', end);
    return () => {
      element?.removeEventListener('compositionstart', begin);
      element?.removeEventListener('compositionupdate', begin);
      element?.removeEventListener('compositionend', end);
    };
  }, [field]);

  return useCallback(() => isComposing.current, []);
}
