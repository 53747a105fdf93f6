import { useEffectEvent, useLayoutEffect } from 'react';

const keyConsumers = 'input, textarea, select, [contenteditable="true"], [role="menu"]';

/** Calls back for a Delete key that nothing else has used, wherever the focus is, but not in a text. */
export function useDeleteKey(onPress: (target: Element, event: KeyboardEvent) => void): void {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, shiftKey, target, defaultPrevented } = event;
    if (key !== 'Delete' || defaultPrevented || ctrlKey || metaKey || altKey || shiftKey) return;
    if (target instanceof Element && !target.closest(keyConsumers)) onPress(target, event);
  });
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => handleKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
