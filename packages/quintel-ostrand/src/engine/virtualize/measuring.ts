/** How much room a block takes. */
export interface BlockInfo {
  /**
   * The height of the outermost element around the block, without margins.
   */
  height: number;
  marginTop: number;
  marginBottom: number;
  /** Whether its margins overlap with those of its neighbours. */
  shouldMarginCollapse: boolean;
}

/**
 * Lengths that do not start with a number, such as "auto", count as 0.
 */
const toPixels = (length: string) => Number.parseFloat(length) || 0;

/** Finds the top-level element that holds the block. */
export function checkFinalMeasureBlockPreInfo(element: Element): {
  /**
   * This element and computedStyle belong to the outermost wrapper, innerComputedStyle to the
   * block itself. Without a wrapper they describe the same element.
   */
  element: Element;
  shouldMarginCollapse: boolean;
  computedStyle: CSSStyleDeclaration;
  innerComputedStyle: CSSStyleDeclaration;
} {
  const innerComputedStyle = getComputedStyle(element);
  let computedStyle = innerComputedStyle;
  let shouldMarginCollapse = true;
  let current = element;
  // Climbs until the parent is the editable element, whose attribute needs a value, as an empty
  // one would not end the loop.
  while (!current.parentElement?.getAttribute('data-ostrand-editable')) {
    if (!current.parentElement) throw new Error('The element is in no document of an editor.');
    current = current.parentElement;
    computedStyle = getComputedStyle(current);
    // Margins of flex items do not collapse, so one flex wrapper at any level is enough.
    if (computedStyle.display === 'flex') shouldMarginCollapse = false;
  }
  return { element: current, shouldMarginCollapse, computedStyle, innerComputedStyle };
}

export function measureBlockInfo(block: Element): BlockInfo {
  const { element, shouldMarginCollapse, innerComputedStyle } =
    checkFinalMeasureBlockPreInfo(block);
  // A hidden element still has computed margins although it takes no room, so they are set to 0
  // here.
  if (innerComputedStyle.display === 'none') {
    return { height: 0, marginTop: 0, marginBottom: 0, shouldMarginCollapse };
  }
  return {
    height: element.getBoundingClientRect().height,
    marginTop: toPixels(innerComputedStyle.marginTop),
    marginBottom: toPixels(innerComputedStyle.marginBottom),
    shouldMarginCollapse,
  };
}

/** Looks again with each frame until the time is over, and then rejects with a message. */
export async function waitForElementByAnimationFrame<Found extends Element = Element>(
  selector: string | (() => Found | null | undefined),
  remain = 5000,
): Promise<Found> {
  const isSelector = typeof selector === 'string';
  // The first look happens at once, even with no time remaining. Afterwards the time that really
  // passed is subtracted, not a fixed amount for each frame.
  for (let left = remain; left >= 0; ) {
    const startTime = performance.now();
    const found = isSelector ? document.querySelector<Found>(selector) : selector();
    if (found) return found;
    await new Promise(requestAnimationFrame);
    left -= performance.now() - startTime;
  }
  // Callers compare the text itself.
  throw isSelector
    ? `waitForElementByAnimationFrame： ${selector} wait timeout`
    : 'waitForElementByAnimationFrame: element wait timeout';
}

/** Passes on the latest entry of each element, once for each stretch of time. */
export function throttleResizeObserverWithResultMerge<Entry extends { target: Element }>(
  fn: (entries: Entry[]) => void,
  timeMs: number,
): ((entries: readonly Entry[]) => void) & { cancel(): void } {
  const pending = new Map<Element, Entry>();
  let timer: ReturnType<typeof setTimeout> | undefined;
  const merge = (entries: readonly Entry[]) => {
    for (const entry of entries) pending.set(entry.target, entry);
    // Later entries do not restart the timer, so a steady stream of them cannot hold back the
    // call.
    timer ??= setTimeout(() => {
      // Timer and entries are reset before the callback runs, so whatever arrives during it starts
      // a new round.
      timer = undefined;
      const merged = [...pending.values()];
      pending.clear();
      fn(merged);
    }, timeMs);
  };
  return Object.assign(merge, {
    // Entries still waiting are dropped without being passed on, and later ones start afresh.
    cancel: () => {
      clearTimeout(timer);
      timer = undefined;
      pending.clear();
    },
  });
}
