/*
 * Decides whether the changes of a turn are flushed at once or held, and which blocks render by
 * themselves in the meantime. The functions after the class turn the controller's records into the
 * outermost affected blocks; the class keeps these as its state and tells the listeners, those of
 * a single node as well as those of the whole list. holdOrFlush starts or extends a held batch,
 * endBatch closes it, and shouldPrevHotUpdate then uses the previous hots to find what has to
 * render once more.
 */
import {
  Block,
  type Document,
  Element,
  EventSubject,
  type Node,
  type NodePath,
  Path,
  Selection,
  type Subscription,
} from '../model/index.ts';
import { type Hot, type HotsState, noHots, type PendingType } from './heldBatch.ts';
import type { EngineController } from './Plugin.ts';
import { getFlushContext, shouldDebounceFlush, shouldSuppressFlush } from './pending.ts';
import type { OperationWithValue } from './records.ts';

/** Holds the typing and selecting of a controller: only the blocks in question render meanwhile. */
export class Hots {
  state: HotsState = noHots;

  readonly #controller: EngineController;
  readonly #changes = new EventSubject<readonly Hot[]>();
  readonly #changesOfNodes = new Map<string, EventSubject<null>>();

  constructor(controller: EngineController) {
    this.#controller = controller;
  }

  /**
   * Replaces the whole state, moving the present hots and type into the previous ones. With a
   * type, the records so far count as covered; without one, the count returns to 0.
   */
  setHots(hots: readonly Hot[], pendingType: PendingType | null, forceRecalculate = false): void {
    const { state } = this;
    this.state = {
      hots,
      prevHots: state.hots,
      keys: Object.fromEntries(hots.map(({ node }) => [node.key, true])),
      pendingType,
      prevPendingType: state.pendingType,
      lengthOfPending: pendingType ? this.#controller.operationWithValues.length : 0,
      forceRecalculate,
    };
    if (hots.length === 0) return;
    for (const { node } of hots) this.#changesOfNodes.get(node.key)?.next(null);
    this.#changes.next(hots);
  }

  /** Gets the changes of a turn. What the user may go on with waits. */
  holdOrFlush(): void {
    const controller = this.#controller;
    const { operationWithValues: records } = controller;
    const { hots, pendingType, lengthOfPending } = this.state;
    const context = getFlushContext(controller);
    const suppressed = shouldSuppressFlush(context);
    const debounced = suppressed ? null : shouldDebounceFlush(context);
    if (suppressed) {
      // While the same kind of suppression goes on, the hots stay as they are; otherwise they are
      // worked out from all the records. No flush is scheduled here, unlike in the next branch.
      const isSame = pendingType === suppressed && hots.length > 0;
      this.setHots(isSame ? hots : getHots(records, controller), suppressed);
      controller.onPending?.(controller.value);
    } else if (debounced) {
      // Looks only at what came since the last hold: with 5 records of which 3 were covered, the
      // last 2 decide the hots, and then all 5 count as covered.
      this.setHots(getHots(records.slice(lengthOfPending), controller), debounced);
      controller.onPending?.(controller.value);
      controller.debouncedFlush();
    } else {
      this.setHots([], null);
      controller.flush();
    }
  }

  /** Ends the held batch, and keeps its blocks hot only if it still goes on. */
  endBatch(): void {
    const controller = this.#controller;
    const { pendingType, lengthOfPending } = this.state;
    this.state = {
      ...this.state,
      pendingType: null,
      prevPendingType: pendingType,
      lengthOfPending: 0,
    };
    controller.debouncedFlush.cancel();
    if (this.state.hots.length === 0) return;
    if (!pendingType) this.setHots([], null);
    const context = getFlushContext(controller);
    if (!shouldSuppressFlush(context) && !shouldDebounceFlush(context)) {
      this.setHots([], null);
      return;
    }
    // An undo ends the batch in the turn in which it changes the text.
    const latest = getHots(controller.operationWithValues.slice(lengthOfPending), controller);
    if (latest.length > 0) this.setHots(latest, null);
  }

  subscribe(listener: (hots: readonly Hot[]) => void): Subscription {
    return this.#changes.subscribe(listener);
  }

  subscribeNode({ key }: Node, listener: (data: null) => void): Subscription {
    const changes = this.#changesOfNodes.get(key) ?? new EventSubject<null>();
    // Kept by key, so that a listener still hears of the node after a change has put a new object
    // with the same key in its place.
    this.#changesOfNodes.set(key, changes);
    return changes.subscribe(listener);
  }

  /** Whether a node renders again although its view is the same: it may still show the held batch. */
  shouldPrevHotUpdate(previous: Node, next: Node): boolean {
    const { hots, prevHots } = this.state;
    if (hots.length > 0 || prevHots.length === 0) return false;
    // A node that is a new object renders anyway, so only an unchanged one needs this. The
    // document and the elements around a previous hot must pass too, or rendering would stop above
    // the block.
    if (previous !== next) return false;
    return (
      next.key === this.#controller.value.document.key ||
      prevHots.some(
        ({ node }) => node.key === next.key || (next instanceof Element && next.hasNode(node.key)),
      )
    );
  }
}

export const createHots = (controller: EngineController): Hots => new Hots(controller);

/** The blocks that hold the nodes. */
export function getHotAmongNodes(
  nodes: readonly (Node | string | null | undefined)[],
  document: Document,
): Hot[] {
  return nodes.flatMap((entry) => {
    const key = typeof entry === 'string' ? entry : entry?.key;
    const node = key ? document.getClosestBlockFromPoint(key) : undefined;
    return node ? [{ node, path: document.assertPath(node.key) }] : [];
  });
}

export function getHotsAtRange(
  range: Selection,
  document: Document,
  ancestorPath: NodePath = [],
): Hot[] {
  const toHots = (nodes: readonly Node[]) =>
    getHotAmongNodes(nodes.filter(Block.isBlock), document);
  if (Path.isRoot(ancestorPath)) return toHots(document.getRootBlocksAtRange(range));
  const ancestor = document.assertElementByPath(ancestorPath);
  const { start, end } = range.convertToTextPoints(document);
  const first = ancestor.getFurthsestBlock(start.key);
  if (!first) return [];
  if (start.key === end.key) return toHots([first]);
  const last = ancestor.getFurthsestBlock(end.key);
  if (!last) return [];
  // The paths are relative to the ancestor, so their first index is the child that holds the
  // block. From child 1 to child 3, the slice up to `to + 1` gives 1, 2 and 3.
  const [from = 0] = ancestor.assertPath(first.key);
  const [to = 0] = ancestor.assertPath(last.key);
  return toHots(ancestor.nodes.slice(from, to + 1));
}

export function isExistedHot(path: NodePath, hotPaths: Readonly<Record<string, unknown>>): boolean {
  const candidates = [...Path.ancestors(path).slice(1), path];
  return candidates.some((candidate) => Object.hasOwn(hotPaths, candidate.join(',')));
}

/** The outermost blocks whose content the records changed. */
export function getHots(
  records: readonly OperationWithValue[],
  controller: EngineController,
): Hot[] {
  const { document } = controller.value;
  const found = records.flatMap((record) => getHotsOfRecord(record, document));
  const hotPaths: Record<string, true> = {};
  // Outer blocks come first, or a child would get in before its parent is known: [0, 1], [0] and
  // [0] again leave just [0].
  return found
    .sort((a, b) => a.path.length - b.path.length)
    .filter(({ path }) => {
      if (isExistedHot(path, hotPaths)) return false;
      hotPaths[path.join(',')] = true;
      return true;
    });
}

function getHotsOfRecord(record: OperationWithValue, document: Document): Hot[] {
  const { value, newValue } = record;
  if (record.type === 'setValueField') {
    if (record.key === 'composing') return getHotAmongNodes([newValue.startText], document);
    if (record.key !== 'decorations') return [];
    // Compared by identity: the blocks of removed and of added decorations both have to render,
    // those of unchanged ones don't.
    const changed = [
      ...value.decorations.filter((decoration) => !newValue.decorations.includes(decoration)),
      ...newValue.decorations.filter((decoration) => !value.decorations.includes(decoration)),
    ];
    // A decoration may point to nodes that are no longer in the current document.
    return changed
      .filter(({ start, end }) => document.hasNode(start.key) && document.hasNode(end.key))
      .flatMap(({ start, end }) =>
        getHotsAtRange(Selection.create({ anchor: start, focus: end }), document),
      );
  }
  const { operation } = record;
  if (operation.type === 'set_selection' || operation.type === 'noop') return [];
  const paths: NodePath[] = [operation.path];
  // After a split at [1] the halves stand at [1] and [2]; after a merge at [2] the joined node is
  // at [1].
  if (operation.type === 'split_node') paths.push(Path.increment(operation.path));
  if (operation.type === 'merge_node') paths.push(Path.decrement(operation.path));
  if (operation.type === 'move_node') {
    const target = Path.getMoveTarget(operation.path, operation.newPath);
    paths.push(target, Path.parent(target));
  }
  if (operation.type !== 'set_node' && operation.path.length > 1) {
    paths.push(Path.parent(operation.path));
  }
  // The paths hold after the operation, so they are resolved in the record's new value. Later
  // records may have moved the nodes, which is why their blocks are then looked up by key in the
  // current document.
  return getHotAmongNodes(
    paths.map((path) => newValue.document.getNodeByPath(path)),
    document,
  );
}
