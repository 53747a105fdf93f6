const popups = [
  '[role="menu"]',
  '[role="dialog"]',
  '.ant-dropdown',
  '.ant-popover',
  '.ant-select-dropdown',
  '.ant-picker-dropdown',
].join();

/** Tabs are closed one after the other, as fast as one can click. */
const controls = ':is(button, a, [role="button"]):not([role="tablist"] *)';

/** Whoever presses again on purpose, after a look at what has changed, takes longer. */
const doubleClickMs = 300;

/**
 * A popup that closes at the first click of a double click still takes the second one, which would
 * otherwise hit whatever appears in its place. So does a button that goes, for example with its row of a
 * list; whoever clicks a third time means to remove one row after the other. Returns an unsubscribe
 * function.
 */
export function holdSecondClick(): () => void {
  let pressedPopup: Element | null = null;
  let pressedControl: Element | null = null;
  let isHeld = false;
  /** Browsers count to three and start again, so their fifth click looks like a second one. */
  let pressCount = 0;
  let lastPressAt = Number.NEGATIVE_INFINITY;

  function handle(event: MouseEvent) {
    const { type, target, detail, timeStamp } = event;
    if (type === 'mousedown') {
      const isSeries = timeStamp - lastPressAt < doubleClickMs && (detail > 1 || pressCount > 2);
      pressCount = isSeries ? pressCount + 1 : 1;
      lastPressAt = timeStamp;
      const element = target instanceof Element ? target : null;
      if (detail <= 1) pressedPopup = element?.closest(popups) ?? null;
      const hasLeftPopup = pressedPopup !== null && !pressedPopup.contains(element);
      const isControlGone = pressCount === 2 && pressedControl?.checkVisibility() === false;
      isHeld = detail > 1 && (hasLeftPopup || isControlGone);
      if (!isHeld) pressedControl = element?.closest(controls) ?? null;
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
