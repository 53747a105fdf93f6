import isDeepEqual from 'fast-deep-equal';
import { Element, type Node } from '../model/index.ts';
import { type Debounced, debounce } from './debounce.ts';
import type { EngineController } from './Plugin.ts';
import { getInsivibleNodes } from './virtualize/invisibleNodes.ts';
import type {
  CreateVirtualizeManager,
  VirtualizeManagerOptions,
} from './virtualize/VirtualizeManager.ts';

declare module './Plugin.ts' {
  interface EngineController {
    /** The keys of the top-level view nodes that are in sight. */
    readonly visibles: readonly string[];
    readonly visibility: Visibility;
  }
}

export interface VisibilityOptions {
  /**
   * With `createVirtualizeManager`, only the blocks near the visible part are in the page. Editors for
   * short texts leave that code out of their bundle.
   */
  enableVirtualize?: CreateVirtualizeManager | false | undefined;
  /**
   * Builds the views of blocks when they come into sight, not when the document opens. By default,
   * this goes with `enableVirtualize`.
   */
  enableOnDemandViewCalculation?: boolean;
  virtualizeOptions?: VirtualizeManagerOptions & {
    /** How long scrolling pauses before other views are built while the page is idle; 0 for never. */
    invisibleCalculationDebounceTime?: number;
  };
}

export interface VirtualizeState {
  /** The keys of the top-level view nodes in sight, in their order. */
  visibles: readonly string[];
  invisibleCalculationId: number | null;
}

/** Which blocks the user can see, and when the views of the others are built. */
export class Visibility {
  readonly #isOnDemand: boolean;
  readonly debouncedStartInvisibleCalculationScheduler: Debounced;
  readonly #controller: EngineController;
  readonly #debounceTime: number;
  readonly #virtualize: VirtualizeState = { visibles: [], invisibleCalculationId: null };
  /** Keys of nodes that the page reports as visible, in the order of their reports. */
  readonly #domVisibles = new Set<string>();
  #frame: number | null = null;
  #blockKeys: { visibles: readonly string[]; view: unknown; keys: ReadonlySet<string> } | null =
    null;

  constructor(controller: EngineController, options: VisibilityOptions) {
    this.#controller = controller;
    this.#isOnDemand = options.enableOnDemandViewCalculation ?? Boolean(options.enableVirtualize);
    this.#debounceTime = options.virtualizeOptions?.invisibleCalculationDebounceTime ?? 0;
    this.debouncedStartInvisibleCalculationScheduler = debounce(
      () => this.startInvisibleCalculationScheduler(),
      this.#debounceTime,
    );
  }

  /** Without the manager at work, the whole document is in the page. */
  get isOnDemand(): boolean {
    return this.#isOnDemand && this.#controller.virtualizeManager?.isActive !== false;
  }

  get visibles(): readonly string[] {
    return this.#virtualize.visibles;
  }

  setVirtualize<Name extends keyof VirtualizeState>(
    name: Name,
    state: VirtualizeState[Name],
  ): void {
    const previous = this.#virtualize[name];
    this.#virtualize[name] = state;
    if (name !== 'visibles' || isDeepEqual(previous, state)) return;
    const { visibles } = this;
    const { viewTree, subject } = this.#controller;
    if (this.hasViewNeverCalculatedInVisibles(visibles)) {
      this.#controller.clearHots();
      // Reading it builds what is missing.
      void viewTree.view;
    }
    subject.setData({ visibles$: visibles });
    if (this.#debounceTime > 0) this.debouncedStartInvisibleCalculationScheduler();
  }

  /** Only top-level blocks count, and what lies in a group that is in sight. */
  isNodeVisible(node: Node): boolean {
    if (!(node instanceof Element)) return false;
    return this.visibles.includes(node.key) || this.#getBlockKeys().has(node.key);
  }

  /** The keys of the document's blocks in sight, also of those within groups. */
  getBlockKeys(): string[] {
    return [...this.#getBlockKeys()];
  }

  hasViewNeverCalculatedInVisibles(keys: readonly string[]): boolean {
    const { viewTree, value } = this.#controller;
    const hasGroups = viewTree.latest !== value.document;
    return keys.some((key) => {
      if (viewTree.isNeverCalculated(key)) return true;
      if (!hasGroups || value.document.hasNode(key)) return false;
      const group = viewTree.latest?.getNode(key);
      const isMissing = (node: Node) => viewTree.isNeverCalculated(node.key);
      return group instanceof Element && group.findDescendant(isMissing) !== undefined;
    });
  }

  // What the page reports

  /** Any number of changes in one frame are published together. */
  handleDomVisibleChange(key: string, isVisible: boolean): void {
    if (isVisible) this.#domVisibles.add(key);
    else this.#domVisibles.delete(key);
    this.#frame ??= requestAnimationFrame(() => this.triggerDomVisibleChange());
  }

  triggerDomVisibleChange(): void {
    this.#frame = null;
    this.#controller.subject.setData({ domVisibles$: [...this.#domVisibles] });
  }

  // Views of other blocks, built while the page is idle

  startInvisibleCalculationScheduler(): void {
    if (this.#debounceTime <= 0 || typeof requestIdleCallback !== 'function') return;
    this.#cancelInvisibleCalculation();
    const { view } = this.#controller;
    this.#scheduleInvisibleCalculation(getInsivibleNodes(view, this.visibles));
  }

  /** Takes the nodes from the end of the list: the nearest first. */
  runInvisibleViewCalculation(deadline: Pick<IdleDeadline, 'timeRemaining'>, nodes: Node[]): void {
    const { value, viewTree } = this.#controller;
    while (nodes.length > 0 && deadline.timeRemaining() > 0) {
      const { key = '' } = nodes.pop() ?? {};
      const node = value.document.getNode(key);
      if (node instanceof Element && viewTree.isNeverCalculated(key)) {
        viewTree.calculateInvisibleView(node);
      }
    }
    if (nodes.length > 0) this.#scheduleInvisibleCalculation(nodes);
    else this.#virtualize.invisibleCalculationId = null;
  }

  dispose(): void {
    this.debouncedStartInvisibleCalculationScheduler.cancel();
    this.#cancelInvisibleCalculation();
    if (this.#frame !== null) cancelAnimationFrame(this.#frame);
  }

  #scheduleInvisibleCalculation(nodes: Node[]): void {
    this.#virtualize.invisibleCalculationId = requestIdleCallback((deadline) =>
      this.runInvisibleViewCalculation(deadline, nodes),
    );
  }

  #cancelInvisibleCalculation(): void {
    const { invisibleCalculationId } = this.#virtualize;
    if (invisibleCalculationId !== null) cancelIdleCallback(invisibleCalculationId);
    this.#virtualize.invisibleCalculationId = null;
  }

  #getBlockKeys(): ReadonlySet<string> {
    const { visibles } = this;
    const view = this.#controller.viewTree.latest;
    if (this.#blockKeys?.visibles === visibles && this.#blockKeys.view === view) {
      return this.#blockKeys.keys;
    }
    const { document } = this.#controller.value;
    const keys = new Set<string>();
    for (const key of visibles) {
      if (document.hasNode(key)) {
        keys.add(key);
        continue;
      }
      const group = view?.getNode(key);
      if (!(group instanceof Element)) continue;
      group.forEachDescendant((node) => {
        if (node instanceof Element) keys.add(node.key);
      });
    }
    this.#blockKeys = { visibles, view, keys };
    return keys;
  }
}
