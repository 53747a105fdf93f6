const popups = [
  '[role="menu"]',
  '[role="dialog"]',
  '.ant-dropdown',
  '.ant-popover',
  '.ant-select-dropdown',
  '.ant-picker-dropdown',
].join();

/**
 * A popup that closes at the first click of a double click still takes the second one, which would
 * otherwise hit whatever appears in its place. Returns an unsubscribe function.
 */
export function holdSecondClick(): () => void {
  let pressedPopup: Element | null = null;
  let isHeld = false;

  function handle(event: MouseEvent) {
    const { type, target, detail } = event;
    if (type === 'mousedown') {
      const element = target instanceof Element ? target : null;
      if (detail <= 1) pressedPopup = element?.closest(popups) ?? null;
      isHeld = detail > 1 && pressedPopup !== null && !pressedPopup.contains(element);
    }
    // Clicks by keyboard or by code have no count.
    if (!isHeld || detail <= 1) return;
    event.preventDefault();
    event.stopPropagation();
  }

  const listeners = new AbortController();
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    window.addEventListener(type, handle, { capture: true, signal: listeners.signal });
  }
  return () => listeners.abort();
}
