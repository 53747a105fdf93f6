/*
 * Turns the browser's drag events on the tree into drop intents, marks and timed expansion.
 * `handleStart` records the tree's own drag, `handleOver` resolves the row under the pointer and
 * shows whether it accepts, and `handleDrop` resolves once more and calls the matching handler.
 * The drag, the expansion timer and the enter counts live in the closure of `listenToDrags`, and
 * `reset` clears them together. Whether a drop is allowed is left to the handlers in the options.
 */
import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { NavigationTreeModel, NavigationTreeNode } from '../model/treeNode.ts';
import type { TreeMarks } from '../tree/TreeMarks.ts';
import { findEventRow } from '../tree/treeDom.ts';
import { getDropPosition } from './dropFeedback.ts';
import type { NavigationDropIntent } from './dropResolvers.ts';

export const NAVIGATION_TREE_DRAG_TYPE = 'application/x-corvane-navigation-item';

const DragExpandDelayMs = 700;

export interface TreeDropHandlers {
  canMove: (intent: NavigationDropIntent) => boolean;
  onMove: (intent: NavigationDropIntent) => void;
  canAcceptExternalDrop: (node: NavigationTreeNode) => boolean;
  onExternalDrop: (node: NavigationTreeNode) => void;
}

interface TreeDragOptions extends TreeDropHandlers {
  model: NavigationTreeModel;
  onExpand: (occurrenceId: string) => void;
}

/** Two mailboxes have equal occurrence ids, so the drag data carries a token of its own. */
type OwnDrag = { occurrenceId: string; token: string };

const isTreeDrag = (data: DataTransfer) => data.types.includes(NAVIGATION_TREE_DRAG_TYPE);

/** The browser hides the data's value until the drop. */
function getOwnedDragOccurrenceId(data: DataTransfer, drag: OwnDrag | undefined) {
  // A tree row dragged while this tree has no drag of its own comes from another tree, and is
  // ignored.
  if (!drag || !isTreeDrag(data)) return undefined;
  const token = data.getData(NAVIGATION_TREE_DRAG_TYPE);
  // At the drop the token must equal the one from `handleStart`. Comparing occurrence ids wouldn't
  // tell two trees apart.
  return token === '' || token === drag.token ? drag.occurrenceId : undefined;
}

/** Handles dragging the tree's own rows, and drags that come from elsewhere. */
export function useTreeDrag(
  treeRef: RefObject<HTMLElement | null>,
  marks: TreeMarks,
  latestOptions: TreeDragOptions,
): void {
  // Lets the listeners read the options of the latest render. As an effect dependency, a new
  // options object would tear the listeners down and reset a drag in progress.
  const getOptions = useEffectEvent(() => latestOptions);
  useEffect(() => {
    if (treeRef.current) return listenToDrags(treeRef.current, marks, () => getOptions());
  }, [treeRef, marks]);
}

function listenToDrags(tree: HTMLElement, marks: TreeMarks, getOptions: () => TreeDragOptions) {
  // Set only while a row of this tree is being dragged, as far as the tree can tell.
  let drag: OwnDrag | undefined;
  let expansion: { occurrenceId: string; timer: ReturnType<typeof setTimeout> } | undefined;
  // Entering a row's child fires a leave on the row, so enters and leaves are counted.
  const enterCounts = new Map<Element, number>();

  function scheduleDragExpand(occurrenceId: string | undefined) {
    // `dragover` keeps firing while the pointer rests on a row. Restarting the timer each time
    // would keep it from ever reaching 700 ms. The entry also stays after the timer fires, so the
    // row isn't expanded again until the pointer has moved off.
    if (expansion?.occurrenceId === occurrenceId) return;
    clearTimeout(expansion?.timer);
    expansion = undefined;
    if (occurrenceId === undefined) return;
    const timer = setTimeout(() => getOptions().onExpand(occurrenceId), DragExpandDelayMs);
    expansion = { occurrenceId, timer };
  }

  function setDrag(next: OwnDrag | undefined) {
    drag = next;
    marks.setDragging(next?.occurrenceId);
  }

  function reset() {
    setDrag(undefined);
    scheduleDragExpand(undefined);
    marks.setDropFeedback(undefined);
    // A drop sends no leave to the row it lands on, so its count would otherwise carry over into
    // the next drag.
    enterCounts.clear();
  }

  // Returns `undefined` when there is no row to drop on or the drag belongs to another tree. An
  // `intent` in the result means one of the tree's own rows; without it the drag is external.
  function resolveDrop(event: DragEvent) {
    const { model, canMove, canAcceptExternalDrop } = getOptions();
    const hit = findEventRow(event);
    const node = hit && model.nodesByOccurrenceId.get(hit.occurrenceId);
    if (!node || !event.dataTransfer) return undefined;
    if (!isTreeDrag(event.dataTransfer)) {
      // A drag without the tree's type can't be one of its rows, so a leftover own drag and its
      // mark are cleared.
      setDrag(undefined);
      return { node, isAccepted: canAcceptExternalDrop(node) };
    }
    const dragOccurrenceId = getOwnedDragOccurrenceId(event.dataTransfer, drag);
    if (dragOccurrenceId === undefined) return undefined;
    const intent = {
      dragOccurrenceId,
      targetOccurrenceId: node.occurrenceId,
      position: getDropPosition(hit.row, event.clientY, node.section === 'folder'),
    };
    return { node, intent, isAccepted: canMove(intent) };
  }

  function handleStart(event: DragEvent) {
    const hit = findEventRow(event);
    if (!hit || !event.dataTransfer) return;
    // Selecting text in the rename field must not drag the row.
    if (hit.row.querySelector('input')) return event.preventDefault();
    const token = crypto.randomUUID();
    event.dataTransfer.setData(NAVIGATION_TREE_DRAG_TYPE, token);
    event.dataTransfer.effectAllowed = 'move';
    setDrag({ occurrenceId: hit.occurrenceId, token });
  }

  function handleOver(event: DragEvent) {
    // Keeps drop handling on elements further out from also acting on this event.
    event.stopPropagation();
    const { node, intent, isAccepted } = resolveDrop(event) ?? {};
    // Opening a node while the pointer is in a gap would move the rows under it. Dragged mail
    // also opens nodes that refuse it, since their children may not.
    const mayOpen = intent ? isAccepted && intent.position === 'on' : node?.children.length;
    // Passing `undefined` also stops a timer that is already running for another row.
    scheduleDragExpand(mayOpen ? node?.occurrenceId : undefined);
    if (!node || !isAccepted) return marks.setDropFeedback(undefined);

    // The browser permits a drop only where `dragenter` and `dragover` are cancelled, so refused
    // rows return before this.
    event.preventDefault();
    if (intent && event.dataTransfer) event.dataTransfer.dropEffect = 'move';
    const { occurrenceId } = node;
    marks.setDropFeedback(
      intent
        ? { kind: 'internal', occurrenceId, position: intent.position }
        : { kind: 'external', occurrenceId },
    );
  }

  function handleEnter(event: DragEvent) {
    const row = findEventRow(event)?.row;
    if (row) enterCounts.set(row, (enterCounts.get(row) ?? 0) + 1);
    handleOver(event);
  }

  function handleLeave(event: DragEvent) {
    const hit = findEventRow(event);
    if (!hit) return;
    // Entering the row counts 1 and its child 2; the leave that follows brings it back to 1, still
    // inside. Only the last leave reaches 0.
    const count = (enterCounts.get(hit.row) ?? 0) - 1;
    if (count > 0) return void enterCounts.set(hit.row, count);
    enterCounts.delete(hit.row);
    // The next row's enter fires before this leave, so the feedback may already be that row's.
    // Hence the clearing names the row, and the timer below is stopped only if it is this row's.
    marks.clearDropFeedbackOf(hit.occurrenceId);
    if (expansion?.occurrenceId === hit.occurrenceId) scheduleDragExpand(undefined);
  }

  function handleDrop(event: DragEvent) {
    const drop = resolveDrop(event);
    // Must come after `resolveDrop`, which needs `drag`, and runs for refused drops too.
    reset();
    if (!drop?.isAccepted) return;
    // Stops the browser's own handling of the drop, such as opening a dragged link.
    event.preventDefault();
    if (drop.intent) getOptions().onMove(drop.intent);
    else getOptions().onExternalDrop(drop.node);
  }

  const listeners = new AbortController();
  const { signal } = listeners;
  // A row that is unmounted during its drag gets no `dragend`, so the next drag resets too.
  window.addEventListener('dragstart', reset, { signal, capture: true });
  window.addEventListener('dragend', reset, { signal, capture: true });
  // The window's capturing `reset` runs before this for the same `dragstart`, so it clears the
  // previous drag and not the one recorded here.
  tree.addEventListener('dragstart', handleStart, { signal });
  tree.addEventListener('dragenter', handleEnter, { signal });
  tree.addEventListener('dragover', handleOver, { signal });
  tree.addEventListener('dragleave', handleLeave, { signal });
  tree.addEventListener('drop', handleDrop, { signal });
  return () => {
    // Aborting removes all the listeners at once. The `reset` after it cancels a pending
    // expansion, which would otherwise still call `onExpand`.
    listeners.abort();
    reset();
  };
}
