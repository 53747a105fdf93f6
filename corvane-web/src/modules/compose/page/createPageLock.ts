import { isTextField } from '#web/utils/index.ts';

/** Takes care of the focus of a page whose fields can't be edited for a while. */
export function createPageLock() {
  let isLocked = false;
  let focusAfterwards: (() => void) | undefined;

  return {
    /** Moves the focus, at the end of the lock if there is one. */
    whenOpen(focus: () => void): void {
      if (isLocked) focusAfterwards = focus;
      else focus();
    },
    /** The field that loses the focus to the lock gets it back, unless the user went elsewhere. */
    setLocked(next: boolean, page: HTMLElement | null): void {
      const { activeElement: focused } = document;
      isLocked = next;
      if (next) {
        if (!isTextField(focused) || !page?.contains(focused)) return;
        focusAfterwards = () => focused.focus({ preventScroll: true });
        return;
      }
      const focus = focusAfterwards;
      focusAfterwards = undefined;
      if (focused?.contains(page) || page?.contains(focused)) focus?.();
    },
  };
}
