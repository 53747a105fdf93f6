/*
 * Keeps track of the focused item of a suggestion list and handles its keys while the editor keeps
 * the real focus. The returned index tells the caller which item to highlight.
 */
import { useEffect, useEffectEvent, useState } from 'react';

/** Takes the arrow keys, Enter and Escape from the body while a list with items is shown. */
export function useSuggestionKeys<Item>(options: {
  root: HTMLElement;
  items: readonly Item[];
  select: (item: Item) => void;
  blur: () => void;
}) {
  const { root, items } = options;
  // Stored with its list, so a new array starts at 0 again without an effect. An equal copy counts
  // as new, too.
  const [focus, setFocus] = useState({ items, index: 0 });
  const focusedIndex = focus.items === items ? focus.index : 0;

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    const focused = items[focusedIndex];
    const isInBody = root.contains(event.target as Node | null);
    if (event.isComposing || !isInBody || focused === undefined) return;
    // Wraps at both ends: with 3 items, up from 0 gives (0 - 1 + 3) % 3 = 2.
    const move = (step: number) =>
      setFocus({ items, index: (focusedIndex + step + items.length) % items.length });
    const actions: Record<string, () => void> = {
      ArrowUp: () => move(-1),
      ArrowDown: () => move(1),
      Enter: () => options.select(focused),
      Escape: options.blur,
    };
    const action = actions[event.key];
    if (!action) return;
    event.preventDefault();
    event.stopPropagation();
    action();
  });

  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    // Capturing on the document comes before handlers on the body, so stopping the event there
    // keeps it from them.
    root.ownerDocument.addEventListener('keydown', listener, true);
    return () => root.ownerDocument.removeEventListener('keydown', listener, true);
  }, [root]);

  return focusedIndex;
}
