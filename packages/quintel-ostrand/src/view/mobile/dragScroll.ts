import { useCallback, useEffect, useRef, useState } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { getRawController } from '../rawController.ts';
import { type Throttled, throttle } from '../throttle.ts';
import { getScrollableContainerInfo } from './outline.ts';

export const MAX_SPEED = 8;
/** How far into the hot zone a finger has to go for the next speed, in pixels. */
export const SPEED_PIXEL = 12;
// How much further the hot zones reach into the text, in pixels.
export const TOP_EXTRA_HOT_SIZE = 24;
export const BOTTOM_EXTRA_HOT_SIZE = 24;
/** In milliseconds. */
export const THROTTLE_MOVE = 50;

type MoveEvent = TouchEvent | MouseEvent;

interface ScrollState {
  isStarted: boolean;
  /** The animation frame of the next step. */
  timer: number;
}

const stateMap = new WeakMap<EngineController, ScrollState>();

interface Step {
  controller: EngineController;
  isWindow: boolean;
  scroller: ScrollTarget;
  left: number;
  /** The vertical offset before the step. */
  from: number;
  speed: number;
  isTop: boolean;
}

function cancelSchedule(controller: EngineController): void {
  cancelAnimationFrame(stateMap.get(controller)?.timer ?? 0);
}

/** Scrolls in every frame, faster and faster, until it is cancelled. */
export function scheduleScroll(step: Step): void {
  const { controller, isWindow, scroller, left, from, speed, isTop } = step;
  const state = stateMap.get(controller);
  if (!state?.isStarted) return;
  cancelSchedule(controller);
  const distance = speed * (speed + 1);
  const target = Math.round(isTop ? from - distance : from + distance);
  if (isWindow) window.scrollTo({ left, top: target, behavior: 'instant' });
  else if (scroller instanceof Element) scroller.scrollTop = target;
  const next = { ...step, from: target, speed: Math.min(speed + 0.1, MAX_SPEED) };
  state.timer = requestAnimationFrame(() => scheduleScroll(next));
}

const getY = (event: MoveEvent): number =>
  'touches' in event ? (event.touches[0]?.clientY ?? 0) : event.clientY;

export interface DragScroll {
  doScroll: Throttled<[event: MoveEvent]>;
  stopScroll(): void;
  isScrolling(): boolean;
}

/** Scrolls while a finger that drags something is at the upper or lower edge of the text. */
export function startScroll({
  scroller,
  controller: observed,
}: {
  scroller: ScrollTarget;
  controller: EngineController;
}): DragScroll {
  const controller = getRawController(observed);
  const isScrolling = () => stateMap.get(controller)?.isStarted ?? false;
  const stopScroll = () => {
    if (!isScrolling()) return;
    cancelSchedule(controller);
    stateMap.set(controller, { isStarted: false, timer: 0 });
  };
  stopScroll();
  stateMap.set(controller, { isStarted: true, timer: 0 });

  const doScroll = throttle((event: MoveEvent) => {
    const y = getY(event);
    const info = getScrollableContainerInfo(scroller);
    const { isWindow, scrollerTop, height, xOffset: left, yOffset: from } = info;
    const topExtra = Math.min(TOP_EXTRA_HOT_SIZE, height / 5);
    const bottomExtra = Math.min(BOTTOM_EXTRA_HOT_SIZE, height / 5);
    const topOffset = scrollerTop - y + SPEED_PIXEL + topExtra;
    const bottomOffset = y - (scrollerTop + height) + SPEED_PIXEL + bottomExtra;
    const isTop = topOffset > 0;
    if ((!isTop && bottomOffset <= 0) || !isScrolling()) {
      cancelSchedule(controller);
      return;
    }
    const depth = Math.round((isTop ? topOffset : bottomOffset) / SPEED_PIXEL);
    const speed = Math.min(Math.max(depth, 1), MAX_SPEED);
    scheduleScroll({ controller, isWindow, scroller, left, from, speed, isTop });
  }, THROTTLE_MOVE);
  return { doScroll, stopScroll, isScrolling };
}

export interface DraggingScroll {
  dragging: boolean;
  handleDragStart(): void;
  handleDragging(event: MoveEvent): void;
  handleDragEnd(): void;
}

/** Scrolls the container for as long as something is dragged in it. */
export function useDraggingScroll(
  container: ScrollTarget | null,
  controller: EngineController,
): DraggingScroll {
  const [dragging, setDragging] = useState(false);
  const running = useRef<DragScroll>(undefined);
  const stop = useCallback(() => {
    running.current?.doScroll.cancel();
    running.current?.stopScroll();
    running.current = undefined;
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another editor scrolls by itself.
  useEffect(() => stop, [controller, stop]);
  const handleDragStart = useCallback(() => {
    stop();
    if (container) running.current = startScroll({ scroller: container, controller });
    setDragging(true);
  }, [container, controller, stop]);
  const handleDragging = useCallback((event: MoveEvent) => running.current?.doScroll(event), []);
  const handleDragEnd = useCallback(() => {
    stop();
    setDragging(false);
  }, [stop]);
  return { dragging, handleDragStart, handleDragging, handleDragEnd };
}
