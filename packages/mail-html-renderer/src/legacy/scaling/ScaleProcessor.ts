/*
 * Keeps a queue of small layout tasks and works it off on a timer, so that fitting a large mail
 * does not block the page in one go. `analyseParent` and `analyseQuote` collect the images and
 * outermost tables, the `process` methods queue work on them, and the handlers fire events that
 * let the owner start the next stage. The scale list links the stages: the width and image tasks
 * fill it, and `processScale` reads it. Flags on the elements keep finished work from being queued
 * again.
 */
import { BaseObject, createClass, eventTarget, imageLoader, Timer } from 'webmail-ravelin';
import {
  analyseImageAndTable,
  buildTopTableList,
  findTopTableParent,
  type ImagesAndTables,
  markNodeInQuote,
  measuringAttribute,
  quoteSelector,
} from './analyseBody.ts';
import { flagsOf } from './elementFlags.ts';
import {
  detectBlockWidthNode,
  fixAllBlockWidth,
  fixTableChildrenHeight,
  fixTableWidth,
  scaleNodeWidth,
} from './fixWidths.ts';

/**
 * The numbers only tell the kinds of task apart; the queue runs in the order of pushing.
 */
export const scaleProcessorDefine = {
  SHOW_FORBIDDEN: 1,
  FIX_IFRAME_SIZE: 2,
  FIX_ALL_BLOCK_WIDTH: 3,
  FIX_TABLE_CHILDREN_HEIGHT: 4,
  FIX_TABLE_WIDTH: 5,
  DETECT_IMAGE: 6,
  SCALE: 7,
} as const;

export interface ScaleTask {
  type: (typeof scaleProcessorDefine)[keyof typeof scaleProcessorDefine];
  /** Absent for a task on the whole body. */
  node?: Element;
  handler: () => void;
}

const define = scaleProcessorDefine;
/**
 * The most tasks in one tick. With 25 waiting, three ticks run 10, 10 and 5, and a fourth finds
 * nothing left.
 */
const MAX_COUNT = 10;
const INTERVAL = 10;
const TIMER_ID = 'SCALE_PROCESS';
const minMeasuringWidth = 1024;

/** A newer task of these replaces one that waits. */
const replacedTypes: readonly number[] = [
  define.FIX_IFRAME_SIZE,
  define.FIX_TABLE_WIDTH,
  define.SCALE,
];

export interface ScaleProcessorConfig {
  /** The element whose content is fitted. */
  cfg_scale_parent: HTMLElement;
  /** Returns the quoted part. */
  cfg_query_quote_func?: (parent: HTMLElement) => Element | null | undefined;
  /** Without it, nothing changes; images that have loaded only ask for a new height. */
  cfg_allow_scale?: boolean;
  cfg_disable_table_scale?: boolean;
}

/**
 * Fits the tables, images and wide blocks of a mail body to the frame's width, in small tasks. It
 * fires `ResizeScale` when the height may have changed, `FixTable` and `StartScale` when a table or
 * image is ready for the next stage, and `FinishWatch` when no task is left.
 */
export class ScaleProcessor extends createClass({
  Extends: BaseObject,
  Implements: [eventTarget, Timer],
}) {
  static override className = 'ScaleProcessor';

  /**
   * `declare` emits no field, so what `initialize` sets while `super` runs is not reset to
   * undefined afterwards.
   */
  declare cfg_scale_parent: HTMLElement;
  declare cfg_query_quote_func: ScaleProcessorConfig['cfg_query_quote_func'];
  declare cfg_allow_scale: boolean | undefined;
  declare cfg_disable_table_scale: boolean | undefined;
  declare private tasks: ScaleTask[];
  declare private scaleList: HTMLElement[];
  declare private images: HTMLImageElement[];
  declare private tables: HTMLTableElement[];
  /**
   * Null asks for a new detection; an empty list is a result and stays.
   */
  declare private blockWidthNodes: HTMLElement[] | null;
  declare private blockFrameWidth: number;
  declare private measuringNode: HTMLElement | null;

  constructor(config: ScaleProcessorConfig) {
    super(config);
  }

  override initialize(config: ScaleProcessorConfig): void {
    super.initialize(config);
    this.tasks = [];
    this.scaleList = [];
    this.images = [];
    this.tables = [];
    this.blockWidthNodes = null;
    this.blockFrameWidth = 0;
    this.on('RunTimer', (id) => {
      if (id === TIMER_ID) this.#watch();
    });
    this.measuringNode = createMeasuringNode(this.cfg_scale_parent);
  }

  analyseParent(): void {
    this.setCache(analyseImageAndTable(this.cfg_scale_parent));
  }

  /** Returns the quoted part. */
  analyseQuote(): Element | undefined {
    const parent = this.cfg_scale_parent;
    const quote = this.cfg_query_quote_func
      ? this.cfg_query_quote_func(parent)
      : parent.querySelector(quoteSelector);
    if (!quote) return undefined;
    // A table in the quote is replaced by the outermost table around it, which may be known
    // already; the set in `addCache` keeps it once.
    this.addCache(analyseImageAndTable(quote));
    markNodeInQuote(quote);
    return quote;
  }

  addCache({ images, tables }: ImagesAndTables): void {
    this.images = [...new Set([...this.images, ...images])];
    this.tables = [...new Set([...this.tables, ...buildTopTableList(tables)])];
  }

  /**
   * Starts over with new elements, so tasks that wait for the old ones must not run.
   */
  setCache({ images, tables }: ImagesAndTables): void {
    this.clearTimer(TIMER_ID);
    this.tasks = [];
    this.scaleList = [];
    this.images = images;
    this.tables = buildTopTableList(tables);
  }

  pushTask(task: ScaleTask): void {
    // A waiting task without a node stands for the whole body and matches a newer task of its
    // type, whatever its node.
    const waiting = this.tasks.find(
      ({ type, node }) => type === task.type && (!node || node === task.node),
    );
    if (waiting && !replacedTypes.includes(task.type)) return;
    if (waiting) {
      this.tasks = this.tasks.filter((other) => {
        // The width task asks for scaling again once the table has a wrap, so a scaling of that
        // table queued earlier would be done twice.
        const isOvertakenScaling =
          task.type === define.FIX_TABLE_WIDTH &&
          other.type === define.SCALE &&
          (!other.node || other.node === task.node);
        return other !== waiting && !isOvertakenScaling;
      });
    }
    this.tasks.push(task);
    this.createTimer(TIMER_ID, INTERVAL);
  }

  /** Runs what waits at once, unless it takes too long. Returns whether everything has run. */
  runWaitingTasks(maxMs: number): boolean {
    // The limit is checked between tasks, so one slow task can exceed it. Tasks that a handler
    // pushes meanwhile run here too, and `FinishWatch` is still left to the timer.
    const end = performance.now() + maxMs;
    while (this.tasks.length > 0 && performance.now() < end) this.tasks.shift()?.handler();
    return this.tasks.length === 0;
  }

  processFixAllBlockWidth(parent: Element, frameWidth: number): void {
    if (!this.cfg_allow_scale) return;
    // Detected once and kept until a scaling splits a block, since the split makes copies of
    // blocks that the list does not hold.
    this.blockWidthNodes ??= detectBlockWidthNode(parent);
    // A task that waits already takes the newest width.
    this.blockFrameWidth = frameWidth;
    this.pushTask({
      type: define.FIX_ALL_BLOCK_WIDTH,
      handler: () => {
        fixAllBlockWidth(this.blockWidthNodes ?? [], this.blockFrameWidth);
        this.fire('ResizeScale');
      },
    });
  }

  processFixTableChildrenHeight(hasShowQuote: boolean): void {
    if (!this.cfg_allow_scale) return;
    for (const table of this.tables) {
      // Done once for each table, as `fixTableChildrenHeight` sets the flag.
      if (flagsOf(table).fixchildren || isHidden(table, hasShowQuote)) continue;
      this.pushTask({
        type: define.FIX_TABLE_CHILDREN_HEIGHT,
        node: table,
        handler: () => {
          fixTableChildrenHeight(table);
          this.fire('ResizeScale');
        },
      });
    }
  }

  processFixTableWidth(hasShowQuote: boolean): void {
    if (!this.cfg_allow_scale || this.cfg_disable_table_scale) return;
    for (const table of this.tables) {
      // The flag is set once a table has its wrap; a table that fits comes up again on each call.
      if (flagsOf(table).fixwidth || isHidden(table, hasShowQuote)) continue;
      this.pushTask({
        type: define.FIX_TABLE_WIDTH,
        node: table,
        handler: () => this.#fixTableWidth(table),
      });
    }
  }

  processScaleImage(hasShowQuote: boolean): void {
    // Goes on without `cfg_allow_scale`, since a loaded image can change the height even when
    // nothing is scaled.
    for (const image of this.images) {
      if (flagsOf(image).imgscale || isHidden(image, hasShowQuote)) continue;
      this.pushTask({
        type: define.DETECT_IMAGE,
        node: image,
        handler: () => {
          const scaled = this.#detectImage(image);
          flagsOf(image).imgscale = true;
          if (scaled) this.#addToScaleList(scaled);
        },
      });
    }
  }

  processScale(hasShowQuote: boolean, frameWidth: number): void {
    if (!this.cfg_allow_scale) return;
    for (const element of this.scaleList) {
      const { ifrwidth, lastwidth, lastheight } = flagsOf(element);
      // The offset sizes leave out the transform, so they can be compared with those noted at the
      // last scaling. An element that is still 600 by 200 is skipped for the same frame width of
      // 450, but scaled again for 500.
      const isUnchanged =
        ifrwidth === frameWidth &&
        lastwidth === element.offsetWidth &&
        lastheight === element.offsetHeight;
      if (isUnchanged || isHidden(element, hasShowQuote)) continue;
      this.pushTask({
        type: define.SCALE,
        node: element,
        // The handler holds the frame width of its call. A newer task for the element replaces
        // this one, so the latest width wins.
        handler: () => {
          const { domBreaked } = scaleNodeWidth(element, frameWidth);
          if (domBreaked) this.blockWidthNodes = null;
          this.fire('ResizeScale');
        },
      });
    }
  }

  override dispose(): void {
    // This also stops the timer and drops the tasks, so that none of them runs after the disposal.
    this.setCache({ images: [], tables: [] });
    this.blockWidthNodes = null;
    this.measuringNode = null;
    super.dispose();
  }

  #watch(): void {
    // Checked before running anything, so the tick that empties the queue does not report the end,
    // and tasks pushed by its handlers still get their turn.
    if (this.tasks.length === 0) {
      this.clearTimer(TIMER_ID);
      this.fire('FinishWatch');
      return;
    }
    for (let count = 0; count < MAX_COUNT; count++) this.tasks.shift()?.handler();
  }

  #fixTableWidth(table: HTMLTableElement): void {
    // A width in percent, from the style or the attribute, already follows the frame.
    const isFluid = [table.style.width, table.getAttribute('width')].some((width) =>
      width?.trim().endsWith('%'),
    );
    if (isFluid || !this.measuringNode) return;
    const scaled = fixTableWidth(table, this.measuringNode);
    this.fire('ResizeScale');
    if (!scaled) return;
    this.#addToScaleList(scaled);
    this.fire('StartScale');
  }

  /** Returns what has to be scaled because of the image, once that has loaded. */
  #detectImage(image: HTMLImageElement): HTMLElement | undefined {
    // An image in a table is not scaled by itself; the outermost table is, as that is the one the
    // list of tables holds.
    const table = findTopTableParent(image);
    const onSettled = () => {
      // The image may settle after the processor has been disposed of.
      if (this.objectDisposed) return;
      if (!this.cfg_allow_scale) {
        this.fire('ResizeScale');
      } else if (table) {
        // The loaded image may have made the table wider, so clearing the flag lets
        // `processFixTableWidth` take it up again.
        flagsOf(table).fixwidth = false;
        this.fire('FixTable');
      } else {
        this.fire('StartScale');
      }
    };
    if (image.ravelincomplete) onSettled();
    // An image that never loads needs no room.
    else imageLoader.waitForComplete(image).then(onSettled, () => undefined);
    return table ? undefined : image;
  }

  #addToScaleList(element: HTMLElement): void {
    if (!this.scaleList.includes(element)) this.scaleList.push(element);
  }
}

/**
 * The mark comes from `markNodeInQuote`, so without an analysed quote nothing counts as hidden.
 */
const isHidden = (element: Element, hasShowQuote: boolean) =>
  !hasShowQuote && flagsOf(element).inquote === true;

function createMeasuringNode(parent: HTMLElement): HTMLElement {
  const { ownerDocument } = parent;
  const outer = ownerDocument.createElement('div');
  const inner = ownerDocument.createElement('div');
  // The margin keeps the body where it is.
  outer.style.cssText =
    'all: unset; display: block; height: 1px; margin-bottom: -1px; overflow: hidden; visibility: hidden';
  // In a body of 450px the outer element is 450px wide and this one 1024px; in a body of 1300px
  // both have 1300px. The outer one hides the overflow, so the body does not get wider.
  inner.style.cssText = `all: unset; display: block; height: 1px; width: max(100%, ${minMeasuringWidth}px)`;
  for (const element of [outer, inner]) {
    // The mark keeps both out of `detectBlockWidthNode`, whose selector matches the width in the
    // inner one's style.
    element.setAttribute(measuringAttribute, '1');
    element.setAttribute('aria-hidden', 'true');
  }
  outer.append(inner);
  // It has to come first in the body, because the style in `olderBodyStyles` finds it as
  // `:first-child` and takes the top margin off what follows.
  parent.prepend(outer);
  return inner;
}
