/*
 * Translates between the scrolling page and Y positions that count from the start of the first
 * block, and measures block elements by their keys. `updateViewPort` reads the scroll position
 * into four bounds, and the layout methods work from these stored bounds, so it has to run again
 * after the page has scrolled. Measuring looks up elements for keys and returns maps; storing the
 * heights is left to the caller. The scroll listener, the watch on animations and the resize
 * observer live from their init or watch call until the matching destroy method runs.
 */
import type { Document } from '../../model/index.ts';
import { findBlockElement, getBlockKey } from './blockElements.ts';
import {
  calculateBlockStartYByBlockIndex,
  calculateExpectedLayoutInfo,
  calculateLikelyBuffer,
  type LayoutInfo,
  type ViewPort,
} from './layoutInfo.ts';
import {
  type BlockInfo,
  measureBlockInfo,
  throttleResizeObserverWithResultMerge,
  waitForElementByAnimationFrame,
} from './measuring.ts';
import type { NodeManager } from './NodeManager.ts';

/** How long changes of size are collected, in milliseconds. */
export const RESIZE_DEBOUNCE_TIME = 50;

export interface ViewOptions {
  /** The element whose content begins with the first block. */
  editorContainer: HTMLElement;
  /** The element that scrolls; the body or the root element if the page does. */
  scrollContainer: HTMLElement;
  /** The least time between two updates while scrolling, in milliseconds; 0 for every frame. */
  scrollInterval?: number;
  /** Renders the editor again. */
  triggerViewUpdate?: (virtualizeId: number) => void;
}

interface ViewManagerOptions extends ViewOptions {
  scrollHandler: () => void;
  resizeHandler: (entries: readonly Pick<ResizeObserverEntry, 'target'>[]) => void;
  nodeManager: NodeManager;
  bufferRange: number;
}

/**
 * `parseFloat` ignores the unit, so "10px" gives 10. A word such as "auto" gives NaN, which
 * becomes 0 and keeps the sums usable.
 */
const toPixels = (length: string) => Number.parseFloat(length) || 0;

const isPage = (element: Element) =>
  element === element.ownerDocument.body || element === element.ownerDocument.documentElement;

/**
 * Scrolled by 1000 in a container 400 high, with the first block 60 below its start and a buffer
 * of 500, the visible part is 940 to 1340 and the buffer 440 to 1840.
 */
export function calculateViewPort(
  scrollElement: Element,
  scrollContainer: HTMLElement,
  bufferRange: number,
  editorContainerToScrollContainerDistance: number,
  viewPortStartY?: number,
): ViewPort {
  const { body, documentElement } = scrollElement.ownerDocument;
  // In quirks mode the body scrolls and the root element reports 0, so the body is asked as well.
  const scrollTop =
    scrollElement === documentElement
      ? scrollElement.scrollTop || body.scrollTop
      : scrollElement.scrollTop;
  // Negative while something above the first block is in sight: not scrolled, with a distance of
  // 60, it is -60. The start of the buffer is cut off at 0, this one is not.
  const start = viewPortStartY ?? scrollTop - editorContainerToScrollContainerDistance;
  // The body or root element may be as high as its whole content, so for a page the height of the
  // window counts.
  const height = isPage(scrollContainer) ? window.innerHeight : scrollContainer.offsetHeight;
  return {
    viewPortStartY: start,
    viewPortEndY: start + height,
    bufferStartY: Math.max(0, start - bufferRange),
    bufferEndY: start + height + bufferRange,
  };
}

/** Where the first block begins in what scrolls. */
export function calculateEditorContainerToScrollContainerDistance(
  editorContainer: Element,
  scrollElement: Element,
  scrollContainerIsBody: boolean,
): number {
  // The rectangle begins at the outer edge of the border, but the blocks begin inside the border
  // and the padding, so both are added.
  const { paddingTop, borderTopWidth } = getComputedStyle(editorContainer);
  const top =
    editorContainer.getBoundingClientRect().top - scrollElement.getBoundingClientRect().top;
  // The rectangle of a page's root element moves with its content.
  const scrolled = scrollContainerIsBody ? 0 : scrollElement.scrollTop;
  // The result doesn't depend on how far the container is scrolled: after 300 pixels, an editor
  // that began at 50 has a top of -250, and adding 300 gives 50 again.
  return top + scrolled + toPixels(paddingTop) + toPixels(borderTopWidth);
}

/** Knows where the user has scrolled to, and measures the blocks in the page. */
export class ViewManager implements ViewPort {
  viewPortStartY = 0;
  viewPortEndY = 0;
  bufferStartY = 0;
  bufferEndY = 0;
  prevViewPortStartY = 0;
  readonly scrollElement: Element;
  readonly triggerViewUpdate: ViewOptions['triggerViewUpdate'];
  readonly #options: ViewManagerOptions;
  #resizeObserver: ResizeObserver | undefined;
  #cancelResizes: (() => void) | undefined;
  #removeScrollListener: (() => void) | undefined;
  /**
   * Set from the start of a watch until its frame has run, so it also tells whether one is
   * pending.
   */
  #animationTimer: ReturnType<typeof setTimeout> | undefined;
  #animationFrame = 0;

  constructor(options: ViewManagerOptions) {
    const { scrollContainer, triggerViewUpdate } = options;
    this.#options = options;
    this.triggerViewUpdate = triggerViewUpdate;
    this.scrollElement = isPage(scrollContainer)
      ? (scrollContainer.ownerDocument.scrollingElement ??
        scrollContainer.ownerDocument.documentElement)
      : scrollContainer;
  }

  /** Measured each time: what stands above the editor may have grown. */
  get editorContainerToScrollContainerDistance(): number {
    const { editorContainer, scrollContainer } = this.#options;
    return calculateEditorContainerToScrollContainerDistance(
      editorContainer,
      this.scrollElement,
      isPage(scrollContainer),
    );
  }

  /** In a closed panel, no block has a height. */
  get isShown(): boolean {
    // An element that isn't rendered, such as one within `display: none`, has no client
    // rectangles.
    return this.scrollElement.getClientRects().length > 0;
  }

  updateViewPort(): void {
    const { scrollContainer, bufferRange } = this.#options;
    // Has to come before the assignment below, which overwrites the start.
    this.prevViewPortStartY = this.viewPortStartY;
    const distance = this.editorContainerToScrollContainerDistance;
    Object.assign(
      this,
      calculateViewPort(this.scrollElement, scrollContainer, bufferRange, distance),
    );
  }

  calculateExpectedLayoutInfo(view: Document, viewPort: Partial<ViewPort> = {}): LayoutInfo {
    // Bounds that the caller passes replace the stored ones for this calculation; the fields stay
    // unchanged.
    const { viewPortStartY, viewPortEndY, bufferStartY, bufferEndY } = this;
    const current = { viewPortStartY, viewPortEndY, bufferStartY, bufferEndY };
    return calculateExpectedLayoutInfo(
      view,
      { ...current, ...viewPort },
      this.#options.nodeManager,
    );
  }

  /** What the page should have so that it probably reaches so far beyond the visible part. */
  calculateLikelyLayoutInfo(view: Document, range: number): LayoutInfo {
    // The range replaces the configured buffer here, so a caller can ask for more or less than
    // `updateViewPort` has stored.
    const buffer = calculateLikelyBuffer(view, this, range, this.#options.nodeManager);
    return this.calculateExpectedLayoutInfo(view, buffer);
  }

  scrollToNodeByIndex(index: number, view: Document, offsetY = 0): void {
    const startY = calculateBlockStartYByBlockIndex(index, view, this.#options.nodeManager);
    // The start counts from the first block and the scroll position from the top of the content,
    // so the distance is added. A start of 5000, a distance of 60 and an offset of -130 scroll to
    // 4930. Passing the current left position keeps the page from moving sideways.
    this.scrollElement.scrollTo({
      top: startY + this.editorContainerToScrollContainerDistance + offsetY,
      left: this.scrollElement.scrollLeft,
    });
  }

  initScrollListener(): void {
    // A second call replaces the listener instead of adding another.
    this.destroyScrollListener();
    const { scrollContainer, scrollHandler, scrollInterval = 0 } = this.#options;
    // The scroll events of a page arrive at the window, not at its body.
    const target = isPage(scrollContainer) ? window : scrollContainer;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const listener = () => {
      if (scrollInterval <= 0) {
        scrollHandler();
        return;
      }
      // The first event starts the timer and later ones join it, so the handler also runs during a
      // long scroll. With an interval of 100, events at 0, 30 and 60 lead to one call at about
      // 100.
      timer ??= setTimeout(() => {
        timer = undefined;
        scrollHandler();
      }, scrollInterval);
    };
    target.addEventListener('scroll', listener, { passive: true });
    this.#removeScrollListener = () => {
      // A waiting timer would otherwise call the handler after the listener is gone.
      clearTimeout(timer);
      target.removeEventListener('scroll', listener);
    };
  }

  /**
   * An animation scrolls on after the scroll event of its frame. Calls back in the next frame if one
   * does, after its callback: that was requested before this one.
   */
  watchAnimation(onScrolled: () => void): void {
    // One watch at a time: calls during a pending one are dropped, together with their callback.
    if (this.#animationTimer !== undefined) return;
    const { scrollElement } = this;
    this.#animationTimer = setTimeout(() => {
      const { scrollTop } = scrollElement;
      this.#animationFrame = requestAnimationFrame(() => {
        // Cleared before the callback, which may start the next watch itself.
        this.#animationTimer = undefined;
        if (scrollElement.scrollTop !== scrollTop) onScrolled();
      });
    });
  }

  /**
   * The watch may be waiting for its timeout or for its frame, so both are cancelled. Cancelling
   * one that has already run does nothing.
   */
  #endAnimation(): void {
    clearTimeout(this.#animationTimer);
    cancelAnimationFrame(this.#animationFrame);
    this.#animationTimer = undefined;
  }

  destroyScrollListener(): void {
    this.#endAnimation();
    this.#removeScrollListener?.();
    this.#removeScrollListener = undefined;
  }

  initResizeObserver(): void {
    this.detroyResizeObserver();
    // Without the observer nothing is set up, and `addResizeObserverByKeys` returns at once.
    if (typeof ResizeObserver !== 'function') return;
    const { resizeHandler } = this.#options;
    const observe = throttleResizeObserverWithResultMerge<ResizeObserverEntry>(
      resizeHandler,
      RESIZE_DEBOUNCE_TIME,
    );
    this.#cancelResizes = observe.cancel;
    this.#resizeObserver = new ResizeObserver(observe);
    // A window of another size shows other blocks.
    this.#resizeObserver.observe(this.#options.scrollContainer);
  }

  detroyResizeObserver(): void {
    this.#cancelResizes?.();
    this.#resizeObserver?.disconnect();
    // Idle callbacks that were requested earlier may still arrive; they find no observer and do
    // nothing.
    this.#resizeObserver = undefined;
  }

  addResizeObserverByKeys(blockKeys: readonly string[]): void {
    if (!this.#resizeObserver) return;
    // One pass over the page serves all keys; a search for a single element is needed just for
    // those that are not direct children.
    const elements = this.#getTopLevelElements();
    for (const key of blockKeys) {
      const element = elements.get(key) ?? this.#findElement(key);
      if (element) this.#resizeObserver?.observe(element);
    }
  }

  addResizeObserverForPendingMeasureBlocks(): void {
    const keys = this.#options.nodeManager.getPendingMeasureKeysArray();
    if (keys.length === 0) return;
    // The keys are taken now and the elements looked up when the callback runs, so blocks that
    // have left the page by then are skipped.
    const add = () => this.addResizeObserverByKeys(keys);
    if (typeof requestIdleCallback === 'function') requestIdleCallback(add);
    else requestAnimationFrame(add);
  }

  measureCurrentViewBlocks(documentKey: string): Map<string, BlockInfo> {
    const result = new Map<string, BlockInfo>();
    for (const child of this.#findElement(documentKey)?.children ?? []) {
      // A child with this attribute wraps the block, which is then its first element. An empty
      // wrapper gives null and is left out.
      const element = child.hasAttribute('data-ostrand-parent') ? child.firstElementChild : child;
      const key = element && getBlockKey(element);
      if (key) result.set(key, measureBlockInfo(element));
    }
    return result;
  }

  /** Measures the waiting blocks that the page has by now. */
  measureRenderedBlocks(): Map<string, BlockInfo> {
    // Doesn't wait: a key without an element is missing from the result and stays pending.
    const elements = this.#getTopLevelElements();
    return new Map(
      this.#options.nodeManager.getPendingMeasureKeysArray().flatMap((key) => {
        const element = elements.get(key);
        return element ? [[key, measureBlockInfo(element)] as const] : [];
      }),
    );
  }

  /** Leaves out what the page doesn't have. */
  async measureBlocksByKeys(blockKeys: readonly string[]): Promise<Map<string, BlockInfo>> {
    if (blockKeys.length === 0) return new Map();
    const elements = this.#getTopLevelElements();
    const entries = await Promise.all(
      blockKeys.map(async (key): Promise<[string, BlockInfo][]> => {
        // Caught for each key, because a single rejection would make `Promise.all` lose the
        // measurements of the others.
        try {
          const element =
            elements.get(key) ??
            (await waitForElementByAnimationFrame(() => this.#findElement(key), 0));
          return [[key, measureBlockInfo(element)]];
        } catch {
          return [];
        }
      }),
    );
    return new Map(entries.flat());
  }

  measurePendingBlocks(): Promise<Map<string, BlockInfo>> {
    return this.measureBlocksByKeys(this.#options.nodeManager.getPendingMeasureKeysArray());
  }

  /** Looks through the page once for all blocks. */
  #getTopLevelElements(): ReadonlyMap<string, HTMLElement> {
    const { editorContainer } = this.#options;
    const elements = new Map<string, HTMLElement>();
    // Before the editor has rendered there is no such element, and the map is empty.
    const editable = editorContainer.querySelector('[data-ostrand-editable]');
    for (const child of editable?.children ?? []) {
      const key = child.getAttribute('data-ostrand-key');
      if (key !== null && child instanceof HTMLElement) elements.set(key, child);
    }
    return elements;
  }

  #findElement(key: string): HTMLElement | null {
    return findBlockElement(key, this.#options.editorContainer);
  }
}
