import { useEffectEvent, useLayoutEffect } from 'react';

const keyConsumers = 'input, textarea, select, [contenteditable="true"], [role="menu"]';

/** A press that comes this soon after a change was meant for what was there before. */
export const reactionMs = 400;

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
