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

const rows = 'li, tr, [role="listitem"], [role="option"], [role="row"], [role="treeitem"]';
const lists = 'ul, ol, table, [role="list"], [role="listbox"], [role="grid"], [role="tree"]';

/** Whoever presses again on purpose, after a look at what has changed, takes longer. */
const doubleClickMs = 300;

function findRow(control: Element | null) {
  const element = control?.closest(rows);
  if (!element) return undefined;
  return { element, list: element.closest(lists), bottom: element.getBoundingClientRect().bottom };
}

/**
 * A popup that closes at the first click of a double click still takes the second one, which would
 * otherwise hit whatever appears in its place. So does a button that goes, for example with its row of a
 * list; whoever clicks a third time means to remove one row after the other. A quick click further down
 * in that list was meant for a row that has moved up, and does nothing. Returns an unsubscribe function.
 */
export function holdSecondClick(): () => void {
  let pressedPopup: Element | null = null;
  let pressedControl: Element | null = null;
  let pressedRow: ReturnType<typeof findRow>;
  let isHeld = false;
  /** Browsers count to three and start again, so their fifth click looks like a second one. */
  let pressCount = 0;
  let lastPressAt = Number.NEGATIVE_INFINITY;

  /** Whether the pressed row has gone, so that those below it aren't where the user has aimed. */
  function hasMovedUp({ target, clientY }: MouseEvent): boolean {
    if (!pressedRow || pressedRow.element.isConnected || clientY <= pressedRow.bottom) return false;
    return target instanceof Node && pressedRow.list?.contains(target) === true;
  }

  function handle(event: MouseEvent) {
    const { type, target, detail, timeStamp } = event;
    if (type === 'mousedown') {
      const isQuick = timeStamp - lastPressAt < doubleClickMs;
      const isSeries = isQuick && (detail > 1 || pressCount > 2);
      pressCount = isSeries ? pressCount + 1 : 1;
      lastPressAt = timeStamp;
      const element = target instanceof Element ? target : null;
      if (detail <= 1) pressedPopup = element?.closest(popups) ?? null;
      const hasLeftPopup = pressedPopup !== null && !pressedPopup.contains(element);
      const isControlGone = pressCount === 2 && pressedControl?.checkVisibility() === false;
      isHeld = (detail > 1 && (hasLeftPopup || isControlGone)) || (isQuick && hasMovedUp(event));
      if (!isHeld) {
        pressedControl = element?.closest(controls) ?? null;
        pressedRow = findRow(pressedControl);
      }
    }
    // Clicks by keyboard or by code have no count.
    if (!isHeld || detail === 0) return;
    event.preventDefault();
    event.stopPropagation();
  }

  const listeners = new AbortController();
  for (const type of ['mousedown', 'click', 'dblclick'] as const) {
    window.addEventListener(type, handle, { capture: true, signal: listeners.signal });
  }
  return () => listeners.abort();
}
