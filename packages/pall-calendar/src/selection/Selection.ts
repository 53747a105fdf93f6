/*
 * Document-wide listeners wait for a mouse press or a long touch, and an accepted press adds move
 * and release listeners that live as long as the gesture. Moves update the rectangle and emit
 * `selectStart` once, then `selecting`; the release ends in `select`, `click` or `doubleClick`,
 * and an interruption in `reset`. A defined `#press` is what marks a gesture as in progress, while
 * `selecting` turns true only once the pointer has moved. The owner has to call `teardown`, since
 * the permanent listeners sit on the document and window.
 */
import {
  type Box,
  type ClientPoint,
  getBoundsForNode,
  getNodeFromPoint,
  objectsCollide,
  type Point,
} from './geometry.ts';
import {
  combine,
  isEmulatedMouseEvent,
  type ListenerHandle,
  listen,
  listenToLongPress,
} from './listeners.ts';

/**
 * In pixels, per axis and inclusive: after a press at 50, a release at 55 is still a click and one
 * at 56 is not.
 */
const clickTolerance = 5;
const clickInterval = 250;

export interface PressData extends Point, ClientPoint {
  isTouch: boolean;
}

/** The box between the press and the pointer, and the pointer's position. */
export type SelectionRect = Box & Point;

interface Payloads {
  /** A handler that returns false stops the gesture before it starts. */
  beforeSelect: PressData;
  selectStart: PressData;
  selecting: SelectionRect;
  select: SelectionRect;
  click: PressData;
  doubleClick: PressData;
  reset: undefined;
}

export type SelectionHandlers = { [Name in keyof Payloads]?: (payload: Payloads[Name]) => unknown };

export interface SelectionOptions {
  /** Also accepts a press that was aimed at an element outside the container. */
  global?: boolean;
  longPressThreshold?: number;
}

type PointerInput = MouseEvent | TouchEvent;

/**
 * On `touchend` the lifted finger is no longer in `touches`, so its position comes from
 * `changedTouches`.
 */
function readPoint(event: PointerInput): PressData {
  const isTouch = 'touches' in event;
  const source = isTouch ? (event.touches[0] ?? event.changedTouches[0]) : event;
  const { pageX = 0, pageY = 0, clientX = 0, clientY = 0 } = source ?? {};
  return { isTouch, x: pageX, y: pageY, clientX, clientY };
}

const isNear = (a: Point, b: Point) =>
  Math.abs(a.x - b.x) <= clickTolerance && Math.abs(a.y - b.y) <= clickTolerance;

/** Turns presses, moves and releases over one area into gestures. It knows nothing of dates. */
export class Selection {
  selecting = false;
  readonly #getContainer: () => Element | null;
  readonly #globalMouse: boolean;
  readonly #listeners: ListenerHandle;
  readonly #subscribers = new Set<SelectionHandlers>();
  #gestureListeners: ListenerHandle | undefined;
  #press: PressData | undefined;
  #rect: SelectionRect | undefined;
  /**
   * Outlives the gesture, as a double click consists of two of them.
   */
  #lastClick: (Point & { timeStamp: number }) | undefined;

  constructor(
    getContainer: () => Element | null,
    { global = false, longPressThreshold = 250 }: SelectionOptions = {},
  ) {
    this.#getContainer = getContainer;
    this.#globalMouse = global;
    this.#listeners = combine(
      // Touch moves are only cancellable if a listener existed before the touch began.
      listen('touchmove', () => undefined, window),
      listen('keydown', (event) => this.#handleKey(event)),
      listen('mousedown', (event) => {
        if (!isEmulatedMouseEvent(event)) this.#handlePress(event);
      }),
      listenToLongPress(longPressThreshold, (event) => this.#handlePress(event)),
    );
  }

  /** Returns an unsubscribe function. */
  on(handlers: SelectionHandlers): () => void {
    this.#subscribers.add(handlers);
    return () => this.#subscribers.delete(handlers);
  }

  /** Returns false if any handler did. */
  emit<Name extends keyof Payloads>(name: Name, payload: Payloads[Name]): boolean {
    // Every subscriber is called before the results are searched, so one veto doesn't keep the
    // others from hearing the event. Only a literal false counts; a missing handler or one that
    // returns nothing doesn't veto. The copy lets handlers unsubscribe during the call.
    return ![...this.#subscribers].map((handlers) => handlers[name]?.(payload)).includes(false);
  }

  isSelected(node: Element): boolean {
    return this.selecting && !!this.#rect && objectsCollide(this.#rect, getBoundsForNode(node));
  }

  isClick(pageX: number, pageY: number): boolean {
    return !!this.#press && isNear(this.#press, { x: pageX, y: pageY });
  }

  /** Abandons the gesture in progress, if there is one. */
  cancel(): void {
    // The state is cleared before the handlers run, so they already see `selecting` as false.
    if (this.#endGesture()) this.emit('reset', undefined);
  }

  teardown(): void {
    // Unlike `cancel`, this emits no `reset`; subscribers that show something must clear it
    // themselves.
    this.#endGesture();
    this.#listeners.remove();
    this.#subscribers.clear();
  }

  #handlePress(event: PointerInput): void {
    // Some platforms send a spurious press, without buttons, after the release.
    if ('buttons' in event && (event.button === 2 || event.buttons === 0)) return;
    const press = readPoint(event);
    const container = this.#getContainer();
    // Refuses a press where something outside the container, such as an open menu, lies on top.
    if (!container || !getNodeFromPoint(container, press)) return;
    const isAimedInside = event.target instanceof Node && container.contains(event.target);
    if (!this.#globalMouse && !isAimedInside) {
      if (!objectsCollide(getBoundsForNode(container), { top: press.y, left: press.x })) return;
    }

    // If the last release never arrived, its gesture is still open. Ending it here emits its
    // `reset` before the new `beforeSelect` and removes its listeners.
    this.cancel();
    // A veto leaves `#press` unset and adds no listeners, so the moves and release that follow go
    // unnoticed.
    if (!this.emit('beforeSelect', press)) return;
    this.#press = press;
    this.#gestureListeners = combine(
      listen(press.isTouch ? 'touchmove' : 'mousemove', (move) => this.#handleMove(move)),
      listen(press.isTouch ? 'touchend' : 'mouseup', (release) => this.#handleRelease(release)),
      listen('touchcancel', () => this.cancel()),
    );
  }

  #handleMove(event: PointerInput): void {
    const press = this.#press;
    if (!press) return;
    const { x, y } = readPoint(event);
    const isFirstMove = !this.selecting;
    // A move event without any movement must not start a selection. Once it has started, returning
    // to the exact press point still updates the rectangle.
    if (isFirstMove && x === press.x && y === press.y) return;

    this.selecting = true;
    this.#rect = {
      top: Math.min(y, press.y),
      left: Math.min(x, press.x),
      right: Math.max(x, press.x),
      bottom: Math.max(y, press.y),
      x,
      y,
    };
    // `selectStart` comes with the first real movement, even one within the click tolerance,
    // whereas `selecting` waits until the pointer is beyond it.
    if (isFirstMove) this.emit('selectStart', press);
    if (!this.isClick(x, y)) this.emit('selecting', this.#rect);
    if (event.cancelable) event.preventDefault();
  }

  #handleRelease(event: PointerInput): void {
    const point = readPoint(event);
    // Must be worked out before `#endGesture`, which clears both `selecting` and the press that
    // `isClick` compares with. Dragging away and back to within the tolerance gives a click, not a
    // selection.
    const rect = this.selecting && !this.isClick(point.x, point.y) ? this.#rect : undefined;
    if (!this.#endGesture()) return;
    if (rect) this.emit('select', rect);
    else this.#handleClickEvent(event, point);
  }

  #handleClickEvent({ timeStamp, detail }: PointerInput, point: PressData): void {
    // With clicks at 1000 and 1200 ms the second is a double click; at 1300 ms it is one only if
    // the browser reports a detail of 2.
    const last = this.#lastClick;
    // A detail of 2 honours a slower double-click speed in the system's settings.
    const isDouble =
      !!last && isNear(last, point) && (timeStamp - last.timeStamp < clickInterval || detail === 2);
    // Forgetting the pair makes a quick third click a single one again.
    this.#lastClick = isDouble ? undefined : { ...point, timeStamp };
    this.emit(isDouble ? 'doubleClick' : 'click', point);
  }

  #handleKey({ key }: KeyboardEvent): void {
    if (key === 'Escape' || key === 'Backspace') this.cancel();
  }

  /** Returns whether a gesture was in progress. */
  #endGesture(): boolean {
    const wasPressed = this.#press !== undefined;
    this.selecting = false;
    this.#press = undefined;
    // The handle is kept afterwards, which is harmless: removing a listener twice does nothing.
    this.#gestureListeners?.remove();
    return wasPressed;
  }
}
