import { useEffectEvent, useLayoutEffect } from 'react';

const keyConsumers = 'input, textarea, select, [contenteditable="true"], [role="menu"]';

/** Whether it is the Delete key, which nothing else has used, and not in a text. */
export function isDeleteKey(event: KeyboardEvent): boolean {
  const { key, ctrlKey, metaKey, altKey, shiftKey, target, defaultPrevented } = event;
  if (key !== 'Delete' || defaultPrevented || ctrlKey || metaKey || altKey || shiftKey)
    return false;
  return target instanceof Element && !target.closest(keyConsumers);
}

/** Calls back for a Delete key, wherever the focus is. */
export function useDeleteKey(onPress: (target: Element, event: KeyboardEvent) => void): void {
  const handleKey = useEffectEvent((event: KeyboardEvent) => {
    if (isDeleteKey(event) && event.target instanceof Element) onPress(event.target, event);
  });
  useLayoutEffect(() => {
    const listener = (event: KeyboardEvent) => handleKey(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
