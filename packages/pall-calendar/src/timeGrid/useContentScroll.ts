import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import * as dates from '../utils/dates.ts';
import { useResizeObserver } from '../utils/useResizeObserver.ts';

/** How far below the top edge the current time opens, as a share of the visible height. */
const currentTimeOffset = 0.3;

interface ScrollOptions {
  firstDay: Date | undefined;
  min: Date;
  max: Date;
  scrollToTime: Date;
}

function calculateScroll({ min, max, scrollToTime }: ScrollOptions): number {
  const first = dates.minutesOfDay(min);
  return (dates.minutesOfDay(scrollToTime) - first) / (dates.minutesOfDay(max) + 1 - first);
}

/**
 * Scrolls to the current time, or else to `scrollToTime`, whenever other days are shown. Returns
 * what the header needs to stay in line with the columns.
 */
export function useContentScroll(content: RefObject<HTMLElement | null>, options: ScrollOptions) {
  const [isOverflowing, setIsOverflowing] = useState(false);
  const [scrollbarWidth, setScrollbarWidth] = useState(0);
  const applied = useRef<{ day?: number; ratio?: number }>({});
  const ratio = calculateScroll(options);
  const day = options.firstDay && dates.dayNumber(options.firstDay);

  function checkOverflow(element: HTMLElement) {
    setIsOverflowing(element.scrollHeight > element.clientHeight);
    setScrollbarWidth(element.offsetWidth - element.clientWidth);
  }

  function positionContentScroll(element: HTMLElement) {
    const indicator = element.querySelector<HTMLElement>('.vsg-current-time-indicator');
    if (!indicator) return;
    element.scrollTop = indicator.offsetTop - Math.ceil(element.clientHeight * currentTimeOffset);
  }

  function applyScroll() {
    const element = content.current;
    const isNewDay = applied.current.day !== day;
    if (!isNewDay && applied.current.ratio === ratio) return;
    // A hidden grid can't scroll: the position stays pending until it is shown.
    if (!element?.clientHeight) return;
    applied.current = { day, ratio };
    checkOverflow(element);
    if (ratio > 0) element.scrollTop = element.scrollHeight * ratio;
    if (isNewDay) positionContentScroll(element);
  }

  useLayoutEffect(applyScroll);
  useResizeObserver(content, () => {
    applyScroll();
    if (content.current) checkOverflow(content.current);
  });

  return { isOverflowing, scrollbarWidth };
}
