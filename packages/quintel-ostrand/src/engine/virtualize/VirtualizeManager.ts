import { type Document, hasSameChildKeys } from '../../model/index.ts';
import type { EngineController } from '../Plugin.ts';
import { getBlockKey } from './blockElements.ts';
import {
  calculateBlockKeysNeedToMeasure,
  checkArrayAIsAPureSubsetOfArrayB,
  fastDiffOnValueChange,
  type LayoutInfo,
} from './layoutInfo.ts';
import { type BlockInfo, measureBlockInfo } from './measuring.ts';
import { NodeManager } from './NodeManager.ts';
import { OutputManager } from './OutputManager.ts';
import { ViewManager, type ViewOptions } from './ViewManager.ts';

declare module '../Plugin.ts' {
  interface EngineController {
    /** Keeps only the blocks near the visible part in the page. */
    readonly virtualizeManager?: VirtualizeManager | undefined;
    /** Off while the whole document has to be in the page, for example to print it. */
    isVirtualizeActive: boolean;
  }
}

export interface VirtualizeManagerOptions {
  /** How far beyond the visible part blocks are in the page, in pixels. */
  bufferRange?: number;
  firstPaintBlockSize?: number;
}

const DEFAULT_BUFFER_RANGE = 500;
/** The same while the user jumps from place to place, for example by dragging the scrollbar. */
const JUMP_BUFFER_RANGE = 60;
/** How long the user stays at a place until the other blocks around it follow, in milliseconds. */
const JUMP_PAUSE = 100;
/** Other blocks leave the page once it has so many times more than it needs. */
const MAX_SURPLUS = 1.25;
/** In how many frames new blocks are looked for: the view may take a while to render them. */
const MAX_MEASURE_ATTEMPTS = 10;

export type CreateVirtualizeManager = (
  controller: EngineController,
  options?: VirtualizeManagerOptions,
) => VirtualizeManager;

interface WorkflowOptions {
  /** Keeps the blocks in the page if fewer would do. */
  preventPureShrinking?: boolean;
  preventInitView?: boolean;
}

/**
 * Decides which top-level blocks the page has, and renders the editor again when the user scrolls on
 * or the document changes around them.
 */
export class VirtualizeManager {
  readonly controller: EngineController;
  readonly nodeManager = new NodeManager();
  readonly #output: OutputManager;
  viewManager: ViewManager | undefined;
  readonly bufferRange: number;
  virtualizeId = 0;
  viewConfigured = false;
  viewInitialized = false;
  layoutInfoResult: LayoutInfo | undefined;
  prevLayoutInfoResult: LayoutInfo | undefined;
  prevView: Document;
  #isActive = true;
  /** Whether `visibility` knows which blocks are in the page. */
  #isPublished = false;
  #measureFrame: number | null = null;
  #measureAttempts = 0;
  #jumpTimer: ReturnType<typeof setTimeout> | undefined;
  #scrollTarget: string | undefined;

  constructor(
    controller: EngineController,
    { bufferRange = DEFAULT_BUFFER_RANGE, firstPaintBlockSize }: VirtualizeManagerOptions = {},
  ) {
    this.controller = controller;
    this.bufferRange = bufferRange;
    const { nodeManager } = this;
    this.prevView = controller.view;
    this.#output = new OutputManager({ controller, nodeManager, firstPaintBlockSize });
    this.#publishVisibles();
  }

  /** A view that renders before the flush has to find the right blocks, too. */
  get outputManager(): OutputManager {
    this.#followView();
    return this.#output;
  }

  get isActive(): boolean {
    return this.#isActive;
  }

  configView(viewOptions: ViewOptions): void {
    this.viewManager?.destroyScrollListener();
    this.viewManager?.detroyResizeObserver();
    const { scrollHandler, resizeHandler, nodeManager, bufferRange } = this;
    this.viewManager = new ViewManager({
      ...viewOptions,
      scrollHandler,
      resizeHandler,
      nodeManager,
      bufferRange,
    });
    this.viewConfigured = true;
  }

  start(flush = false): void {
    if (!this.viewConfigured) {
      console.error(
        'VirtualizeManager error: start invoked before UI Related Manager initialization',
      );
    }
    this.viewManager?.initScrollListener();
    this.viewManager?.initResizeObserver();
    if (flush) this.flushVirtualize(this.virtualizeId + 1);
    this.#isActive = true;
  }

  stop(flush = false): void {
    if (!this.viewInitialized) {
      console.error(
        'VirtualizeManager error: stop invoked before UI Related Manager initialization',
      );
    }
    if (flush) this.flushVirtualize(-1);
    this.suspend();
  }

  /** Stops at any time, also before there is a view. */
  suspend(): void {
    this.viewManager?.destroyScrollListener();
    this.viewManager?.detroyResizeObserver();
    if (this.#measureFrame !== null) cancelAnimationFrame(this.#measureFrame);
    this.#measureFrame = null;
    this.#endJump();
    this.#isActive = false;
  }

  /** Takes the id of the next rendering, and lets the view render it. */
  flushVirtualize(virtualizeId: number, triggerReRenderActively = true): number {
    this.virtualizeId = virtualizeId;
    if (triggerReRenderActively) this.viewManager?.triggerViewUpdate?.(virtualizeId);
    return virtualizeId;
  }

  /** Called once the first blocks are in the page. */
  async initView(): Promise<void> {
    if (!this.viewManager) return;
    this.viewInitialized = true;
    this.viewManager.updateViewPort();
    await this.initViewWorkflow();
    this.viewManager.addResizeObserverByKeys(this.outputManager.getBlockKeys());
  }

  async initViewWorkflow(measureOnly = false): Promise<void> {
    const { viewManager, nodeManager, outputManager } = this;
    if (!viewManager) return;
    const { view } = this.controller;
    if (viewManager.isShown) {
      nodeManager.loadMeasureResult(viewManager.measureCurrentViewBlocks(view.key));
    }
    if (measureOnly) return;
    const layoutInfo = viewManager.calculateLikelyLayoutInfo(view, this.bufferRange);
    const needed = outputManager.getBlockKeys(
      layoutInfo.expectedBufferStartBlockOffset,
      layoutInfo.expectedBufferEndBlockOffset,
    );
    if (checkArrayAIsAPureSubsetOfArrayB(needed, outputManager.getBlockKeys())) return;
    await this.workflowByCurrentViewPort({ preventPureShrinking: true, preventInitView: true });
  }

  /** Runs at each flush. What is typed within a block costs the same in any document. */
  async onValueChangeWorkflow(): Promise<void> {
    this.#followView();
    if (!this.#isPublished) this.#publishVisibles();
    if (this.nodeManager.hasPendingMeasureKeys) this.#scheduleMeasuring();
  }

  async workflowByCurrentViewPort({
    preventPureShrinking = false,
    preventInitView = false,
  }: WorkflowOptions = {}): Promise<void> {
    const { viewManager, outputManager } = this;
    if (!viewManager) return;
    if (!this.viewInitialized && !preventInitView) {
      await this.initView();
      return;
    }
    viewManager.updateViewPort();
    const { view } = this.controller;
    let layoutInfo = this.#calculateNeeded(viewManager, this.#currentRange);
    if (preventPureShrinking && this.#isInPage(layoutInfo)) return;
    const isJump =
      layoutInfo.expectedBufferStartBlockOffset > outputManager.endBlockOffset ||
      layoutInfo.expectedBufferEndBlockOffset < outputManager.startBlockOffset;
    if (isJump && this.#scrollTarget === undefined) {
      this.#startJump();
      layoutInfo = this.#calculateNeeded(viewManager, this.#currentRange);
    }
    this.#adopt(layoutInfo);
    const rendered = [this.coreWorkflow()];
    this.#measureRenderedBlocks();
    if (this.#isTooShort()) {
      // Now that more heights are known, a few further blocks mostly do.
      this.#adopt(this.#calculateNeeded(viewManager, this.#currentRange));
      rendered.push(this.coreWorkflow());
      this.#measureRenderedBlocks();
    }
    if (this.#isTooShort()) {
      this.#adopt(viewManager.calculateExpectedLayoutInfo(view));
      rendered.push(this.coreWorkflow());
      this.#measureRenderedBlocks();
    }
    await Promise.all(rendered);
  }

  /** Renders the blocks that the latest layout asks for, and measures those that are new. */
  async coreWorkflow({ triggerReRenderActively = true } = {}): Promise<void> {
    this.#publishVisibles();
    this.flushVirtualize(this.virtualizeId + 1, triggerReRenderActively);
    this.#scheduleMeasuring();
  }

  /**
   * Scrolls to the top-level block that holds a node, if the page doesn't have it. Returns whether it
   * did; the node's element exists after the next rendering.
   */
  scrollToUnmountedBlock(key: string): boolean {
    const { viewManager, outputManager } = this;
    const { view } = this.controller;
    const [index] = view.getPath(key) ?? [];
    if (!viewManager || !this.#isActive || index === undefined) return false;
    if (index >= outputManager.startBlockOffset && index <= outputManager.endBlockOffset) {
      return false;
    }
    this.#scrollTarget = key;
    this.#scrollToTarget();
    return true;
  }

  /** Renders only when the blocks in the page are about to run out. */
  readonly scrollHandler = (): void => {
    const { viewManager } = this;
    if (!viewManager || !this.viewInitialized) return;
    viewManager.updateViewPort();
    const needed = this.#calculateNeeded(viewManager, this.#currentRange / 2);
    if (!this.#isInPage(needed)) void this.workflowByCurrentViewPort();
    viewManager.watchAnimation(this.scrollHandler);
  };

  readonly resizeHandler = (entries: readonly Pick<ResizeObserverEntry, 'target'>[]): void => {
    const result = new Map<string, BlockInfo>();
    for (const { target } of entries) {
      const key = target.isConnected ? getBlockKey(target) : null;
      if (key && this.controller.view.getPath(key)?.length === 1) {
        result.set(key, measureBlockInfo(target));
      }
    }
    this.#follow(result);
  };

  get #currentRange(): number {
    const isJumping = this.#jumpTimer !== undefined && this.#scrollTarget === undefined;
    return isJumping ? Math.min(JUMP_BUFFER_RANGE, this.bufferRange) : this.bufferRange;
  }

  #calculateNeeded(viewManager: ViewManager, range: number): LayoutInfo {
    const { view } = this.controller;
    if (this.#scrollTarget === undefined) return viewManager.calculateLikelyLayoutInfo(view, range);
    // The target lies where the layout has it, which may be further down than the likely heights reach.
    const { viewPortStartY, viewPortEndY } = viewManager;
    const bufferStartY = Math.max(0, viewPortStartY - range);
    return viewManager.calculateExpectedLayoutInfo(view, {
      bufferStartY,
      bufferEndY: viewPortEndY + range,
    });
  }

  #startJump(): void {
    clearTimeout(this.#jumpTimer);
    this.#jumpTimer = setTimeout(() => {
      this.#endJump();
      void this.workflowByCurrentViewPort({ preventPureShrinking: true, preventInitView: true });
      // Those that left again meanwhile needed no observer.
      this.viewManager?.addResizeObserverByKeys(this.outputManager.getBlockKeys());
    }, JUMP_PAUSE);
  }

  #endJump(): void {
    clearTimeout(this.#jumpTimer);
    this.#jumpTimer = undefined;
  }

  #isInPage(layoutInfo: LayoutInfo): boolean {
    const { startBlockOffset, endBlockOffset } = this.outputManager;
    return (
      layoutInfo.expectedBufferStartBlockOffset >= startBlockOffset &&
      layoutInfo.expectedBufferEndBlockOffset <= endBlockOffset
    );
  }

  /** New blocks may be much lower than those that were measured, and leave a gap below them. */
  #isTooShort(): boolean {
    const { viewManager, nodeManager, outputManager } = this;
    const layout = nodeManager.getLayout(this.controller.view);
    const end = outputManager.endBlockOffset + 1;
    return end < layout.count && layout.getEndY(end) < (viewManager?.viewPortEndY ?? 0);
  }

  /**
   * At once: the page may scroll to keep in place what the user reads, and where that is follows from
   * the heights.
   */
  #measureRenderedBlocks(): void {
    const { viewManager, nodeManager } = this;
    if (!viewManager?.isShown || !nodeManager.hasPendingMeasureKeys) return;
    if (this.#jumpTimer === undefined) viewManager.addResizeObserverForPendingMeasureBlocks();
    this.#load(viewManager.measureRenderedBlocks());
  }

  #scrollToTarget(): void {
    const { viewManager } = this;
    if (!viewManager || this.#scrollTarget === undefined) return;
    const { view } = this.controller;
    const [index] = view.getPath(this.#scrollTarget) ?? [];
    if (index === undefined) return;
    const { viewPortStartY, viewPortEndY } = viewManager;
    // What stands before it gives the reader some context.
    viewManager.scrollToNodeByIndex(index, view, (viewPortStartY - viewPortEndY) / 3);
  }

  async #measureNewBlocks(): Promise<void> {
    const { viewManager, nodeManager } = this;
    if (!viewManager || !this.#isActive) return;
    viewManager.addResizeObserverForPendingMeasureBlocks();
    this.#follow(await viewManager.measurePendingBlocks());
    // Some may have left the page again, and others may not have been rendered yet.
    nodeManager.keepPendingMeasureKeys(this.outputManager.getBlockKeys());
    this.#measureAttempts = nodeManager.hasPendingMeasureKeys ? this.#measureAttempts + 1 : 0;
    if (this.#measureAttempts > 0 && this.#measureAttempts < MAX_MEASURE_ATTEMPTS) {
      this.#scheduleMeasuring();
      return;
    }
    // The blocks above it have turned out higher or lower than assumed.
    this.#scrollToTarget();
    this.#scrollTarget = undefined;
    this.#dropSurplus(viewManager);
  }

  /**
   * A place that was jumped to brings more blocks than it needs, as long as their heights are unknown.
   * Each of them would be laid out again with every letter.
   */
  #dropSurplus(viewManager: ViewManager): void {
    if (this.#jumpTimer !== undefined || !viewManager.isShown) return;
    viewManager.updateViewPort();
    const needed = this.#calculateNeeded(viewManager, this.bufferRange);
    const { startBlockOffset, endBlockOffset } = this.#output;
    const { expectedBufferStartBlockOffset: start, expectedBufferEndBlockOffset: end } = needed;
    const hasSurplus = endBlockOffset - startBlockOffset > (end - start) * MAX_SURPLUS;
    if (hasSurplus && this.#isInPage(needed)) {
      void this.workflowByCurrentViewPort({ preventInitView: true });
    }
  }

  #load(result: ReadonlyMap<string, BlockInfo>): void {
    const { startBlockOffset, endBlockOffset } = this.#output;
    this.nodeManager.loadMeasureResult(result, startBlockOffset, endBlockOffset);
  }

  /** Other heights may leave room for more blocks, and change what the placeholders stand for. */
  #follow(result: ReadonlyMap<string, BlockInfo>): void {
    const { viewManager } = this;
    if (viewManager?.isShown === false) return;
    this.#load(result);
    if (!viewManager || !this.#isActive) return;
    viewManager.updateViewPort();
    // The rest around a place that the user jumped to comes after the pause.
    const range = this.#currentRange / (this.#jumpTimer === undefined ? 1 : 2);
    const needed = this.#calculateNeeded(viewManager, range);
    if (!this.#isInPage(needed)) void this.workflowByCurrentViewPort({ preventInitView: true });
  }

  #followView(): void {
    const { prevView, viewManager } = this;
    const { view } = this.controller;
    if (view === prevView) return;
    this.prevView = view;
    if (hasSameChildKeys(prevView, view)) return;
    this.#isPublished = false;
    const output = this.#output;
    const { startBlockKey, startBlockOffset, endBlockOffset } = output;
    const diff = fastDiffOnValueChange(
      prevView,
      view,
      startBlockKey,
      startBlockOffset,
      endBlockOffset,
    );
    if (diff.type === 'translation') output.translateOutput(diff.offset);
    if (diff.type !== 'changed') return;
    if (viewManager) {
      this.#adopt(viewManager.calculateExpectedLayoutInfo(view), prevView);
      return;
    }
    // Nothing was measured yet.
    output.setStartEndInfoByOffset(startBlockOffset, endBlockOffset);
    output.setPlaceholderHeight();
  }

  #adopt(layoutInfo: LayoutInfo, prevView: Document = this.controller.view): void {
    const { view } = this.controller;
    this.#isPublished = false;
    this.prevLayoutInfoResult = this.layoutInfoResult;
    this.layoutInfoResult = layoutInfo;
    this.#output.loadCalculateLayoutInfo(layoutInfo);
    this.nodeManager.addPendingMeasureKeys(
      calculateBlockKeysNeedToMeasure(view, prevView, layoutInfo, this.prevLayoutInfoResult),
    );
  }

  #scheduleMeasuring(): void {
    this.#measureFrame ??= requestAnimationFrame(() => {
      this.#measureFrame = null;
      void this.#measureNewBlocks();
    });
  }

  #publishVisibles(): void {
    this.#isPublished = true;
    this.controller.visibility.setVirtualize('visibles', this.outputManager.getBlockKeys());
  }
}

export const createVirtualizeManager: CreateVirtualizeManager = (controller, options) =>
  new VirtualizeManager(controller, options);
