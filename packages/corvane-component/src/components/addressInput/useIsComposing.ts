import { type RefObject, useCallback, useEffect, useRef } from 'react';

const beginnings = ['compositionstart', 'compositionupdate'];
// A composition that is cancelled by leaving the field can end without telling.
const ends = ['compositionend', 'focusout'];

/** Tells at any moment whether an input method is composing in a text field. */
export function useIsComposing(field: RefObject<Element | null>): () => boolean {
  const isComposing = useRef(false);

  // For as long as the field lives: a composition can begin before the focus event arrives.
  useEffect(() => {
    isComposing.current = false;
    const listeners = new AbortController();
    const follow = (types: readonly string[], next: boolean) => {
      for (const type of types) {
        const update = () => {
          isComposing.current = next;
        };
        field.current?.addEventListener(type, update, { signal: listeners.signal });
      }
    };
    follow(beginnings, true);
    follow(ends, false);
    return () => listeners.abort();
  }, [field]);

  return useCallback(() => isComposing.current, []);
}
