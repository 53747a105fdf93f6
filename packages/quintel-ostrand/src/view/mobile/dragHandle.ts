/*
 * Turns touches on a dot into changes of the selection. A touch start notes how far the finger is
 * from the bar and makes the held end the anchor; each move then looks up the text under the
 * corrected point and sets the anchor there. New selections go out as select events, with the
 * dragged selection kept in the mobile state until the drag stops. Lifting the finger, a cancelled
 * touch and the returned cleanup all end the drag in the same way.
 */
import isDeepEqual from 'fast-deep-equal';
import type { EngineController } from '../../engine/index.ts';
import {
  adjustSelectionWithContainer,
  type Selection,
  SelectionTrigger,
} from '../../model/index.ts';
import { OstrandSelectEvent } from '../core/OstrandSelectEvent.ts';
import { caretRangeFromTargetAndCoord } from '../dom/hitTest.ts';
import { type HandleType, updateMobileState } from './mobileState.ts';

interface Place {
  clientX: number;
  clientY: number;
}

export interface DragCallbacks {
  onDragStart(): void;
  onDragging(event: TouchEvent): void;
  onDragEnd(): void;
}

/**
 * The state is updated before the event runs, so its handlers already find a drag in progress.
 */
function selectByDragging(controller: EngineController, selection: Selection): void {
  updateMobileState(controller, { draggingSelection: selection });
  const event = new OstrandSelectEvent({ selection, trigger: SelectionTrigger.Dragging });
  controller.run('onOstrandSelect', event);
}

/** Keeps the touch from everything else, so that it neither scrolls nor moves the caret. */
function blockEvent(event: TouchEvent): void {
  event.preventDefault();
  event.stopPropagation();
  event.stopImmediatePropagation();
}

/** Moves an end of the selection with the finger on its dot. Returns a function that stops it. */
export function followHandle(
  dot: HTMLElement,
  type: HandleType,
  controller: EngineController,
  content: Element,
  { onDragStart, onDragging, onDragEnd }: DragCallbacks,
): () => void {
  // This controller lasts as long as the dot's listeners. The one in drag lasts for a single
  // touch, and its presence also tells that a drag is going on.
  const listening = new AbortController();
  const { signal } = listening;
  let drag: AbortController | undefined;
  /** From the middle of the bar to the finger. */
  let offset = { left: 0, top: 0 };
  let last: Place | undefined;

  // Returns whether the point hit any text, not whether the selection changed: a move that is
  // refused for its result still counts as dragging.
  function moveTo(place: Place): boolean {
    // With the bar's middle at (101, 210) and the first touch at (105, 235), the offset is (4,
    // 25). A finger at (125, 235) then means the point (121, 210), on the line and not below it.
    const [x, y] = [place.clientX - offset.left, place.clientY - offset.top];
    const reached = caretRangeFromTargetAndCoord(content, x, y, controller);
    if (!reached) return false;
    const { document, selection } = controller.value;
    const moved = selection.set('anchor', reached.focus);
    if (moved.isCollapsed) return true;
    const candidate = adjustSelectionWithContainer(moved, controller);
    // The ends neither meet nor cross.
    const isKept =
      candidate.isCollapsed ||
      candidate.isBackward(document) !== selection.isBackward(document) ||
      isDeepEqual(candidate, selection);
    if (!isKept) selectByDragging(controller, candidate);
    return true;
  }

  function handleTouchStart(event: TouchEvent): void {
    blockEvent(event);
    const [touch] = event.touches;
    const bar = controller.getState().mobile?.edgeRef[type].current?.getBoundingClientRect();
    // A second finger is ignored during a drag, and without a mounted bar there is nothing to
    // measure the offset from.
    if (!touch || !bar || drag) return;
    offset = {
      left: touch.clientX - bar.left - bar.width / 2,
      top: touch.clientY - bar.top - bar.height / 2,
    };
    last = undefined;
    const { document, selection } = controller.value;
    // The text area follows the anchor, and some phones scroll to it.
    const isAnchor = selection.isBackward(document) === (type === 'end');
    // In a forward selection the end is the focus, so taking the end dot swaps anchor and focus;
    // taking the start dot changes nothing. From here on moveTo can rely on the anchor being the
    // held end.
    selectByDragging(
      controller,
      isAnchor ? selection : selection.merge({ anchor: selection.focus, focus: selection.anchor }),
    );
    drag = new AbortController();
    // The text goes on under a resting finger.
    const select = () => last && moveTo(last);
    // Until the finger first moves, last is undefined and scrolling changes nothing. Aborting the
    // drag removes this listener.
    window.addEventListener('scroll', select, { capture: true, signal: drag.signal });
    onDragStart();
  }

  function handleDrag(event: TouchEvent): void {
    blockEvent(event);
    const [touch] = event.touches;
    if (!touch || !drag) return;
    last = { clientX: touch.clientX, clientY: touch.clientY };
    if (moveTo(last)) onDragging(event);
  }

  function handleTouchEnd(event: TouchEvent): void {
    blockEvent(event);
    stop();
  }

  // Does nothing without a drag, so onDragEnd runs once per drag even if the cleanup follows a
  // touch end.
  function stop(): void {
    if (!drag) return;
    drag.abort();
    drag = undefined;
    updateMobileState(controller, { draggingSelection: null });
    onDragEnd();
  }

  // The listeners must not be passive, or the browser would ignore preventDefault and scroll the
  // page.
  const options = { passive: false, signal };
  dot.addEventListener('touchstart', handleTouchStart, options);
  dot.addEventListener('touchmove', handleDrag, options);
  dot.addEventListener('touchend', handleTouchEnd, options);
  dot.addEventListener('touchcancel', handleTouchEnd, options);
  // If the dot goes away in the middle of a drag, the drag is ended too. Otherwise the dragged
  // selection would stay in the state and keep the menu hidden.
  return () => {
    listening.abort();
    stop();
  };
}
