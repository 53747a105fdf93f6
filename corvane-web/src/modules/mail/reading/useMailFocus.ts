import { useFirstFocus, useFrameFocus } from '#web/hooks/index.ts';

/** For the element around a mail in a tab or window of its own, so that screen readers start there. */
export function useMailFocus(isWanted = false) {
  const scroller = useFirstFocus<HTMLDivElement>(isWanted);
  useFrameFocus(scroller, () => isWanted && scroller.current?.focus());
  return scroller;
}
