import {
  type ComponentProps,
  type ReactNode,
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
} from 'react';
import { styled } from 'styled-components';
import { useFrameFocus } from '#web/focus/useFrameFocus.ts';
import { useFollowPress } from '#web/hooks/interaction/useFollowPress.ts';
import { hasIntersectionWithViewPort } from '#web/utils/index.ts';
import {
  findStillOffset,
  heightOf,
  type ListEntry,
  layOut,
  rangeBetween,
  topOf,
} from './listLayout.ts';
import { useMirroredScrollbar } from './useMirroredScrollbar.ts';

/** Rows this far outside the view are rendered, so that scrolling shows no gaps. */
const overscanPx = 400;
/** Whoever has just moved the pointer over the rows may be about to press one. */
const aimingMs = 1000;

const Frame = styled.div`
  position: relative;
  flex: 1;
  min-height: 0;
  contain: strict;
`;

const Viewport = styled.div`
  height: 100%;
  overflow: hidden auto;
  overflow-anchor: none;
  overscroll-behavior: contain;
  scrollbar-width: none;
  outline: none;
  user-select: none;

  /* With a current row, the ring is around that row. */
  &:focus-visible:not(:has([data-cursor='true'])) {
    outline: 2px solid ${({ theme }) => theme.colorPrimary};
    outline-offset: -2px;
  }

  > div {
    position: relative;
  }

  > div > div {
    position: absolute;
    inset-inline: 0;
    contain: strict;
  }
`;

const Scrollbar = styled.div`
  position: absolute;
  inset: 0 0 0 auto;
  width: 11px;
  overflow: hidden auto;
  overflow-anchor: none;
  scrollbar-width: thin;
  opacity: 0;
  transition: opacity 200ms;

  ${Frame}:is(:hover, :focus-within) > & {
    opacity: 1;
  }
`;

export interface VirtualListHandle {
  scrollIntoView(key: string): void;
  /** Keeps the entry where it is while the entries around it change next. */
  hold(key: string): void;
  scrollToTop(): void;
  focus(options?: FocusOptions): void;
  /** False while the list is in a hidden tab or outside the window. */
  isInView(): boolean;
}

export interface VirtualListProps<Entry> {
  ref?: Ref<VirtualListHandle>;
  entries: readonly Entry[];
  renderEntry: (entry: Entry, index: number) => ReactNode;
  /** What screen readers announce while the list has the focus. */
  activeEntry?: { key: string; elementId: string };
  /**
   * At the top, new rows normally push the others down, once the pointer rests. This holds them still
   * there, too.
   */
  holdsStillAtTop: boolean;
  onScroll?: (top: number) => void;
  onRenderedChange?: (rendered: readonly Entry[], remainingCount: number) => void;
  viewportProps: ComponentProps<'div'>;
}

/** Keys that start with this belong to headers and placeholders rather than to items. */
export const DecorationKeyPrefix = '\0';

/**
 * Renders only the entries in view. Their heights are known beforehand, which lets it keep the
 * visible rows exactly in place when others come or go.
 */
export function VirtualList<Entry extends ListEntry>({
  ref,
  entries: latestEntries,
  renderEntry,
  activeEntry,
  holdsStillAtTop,
  onScroll,
  onRenderedChange,
  viewportProps,
}: VirtualListProps<Entry>) {
  const viewportRef = useRef<HTMLDivElement>(null);
  const scrollbarRef = useRef<HTMLDivElement>(null);
  /** From a press to its click, or to the start of a drag, the pressed row stays under the pointer. */
  const pressedEntries = useRef<readonly Entry[]>(undefined);
  const entries = pressedEntries.current ?? latestEntries;
  const layout = useMemo(() => layOut(entries), [entries]);
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  /** What is on screen. `minHeight` keeps an offset reachable after rows below it have gone. */
  const screen = useRef({
    layout,
    scrollTop: 0,
    viewHeight: window.innerHeight,
    minHeight: 0,
    /** Until then, `viewHeight` is a guess. */
    isMeasured: false,
    // Rows outside the view follow once those in it are on screen.
    overscanPx: 0,
    heldKey: undefined as string | undefined,
    /** The offset that new rows at the top have while the user may be pressing another. */
    aimingTop: undefined as number | undefined,
  });
  const lastAimedAt = useRef(Number.NEGATIVE_INFINITY);
  const lastFocused = useRef<Element>(undefined);
  useMirroredScrollbar(viewportRef, scrollbarRef);

  function resolvePositionFrom(scrollTop: number) {
    const { layout: shown, viewHeight, heldKey } = screen.current;
    const isAiming = performance.now() - lastAimedAt.current < aimingMs;
    if (scrollTop === 0 && !holdsStillAtTop && !isAiming) return { scrollTop, minHeight: 0 };
    const view = { scrollTop, viewHeight };
    const still =
      (heldKey ? findStillOffset(shown, layout, view, (key) => key === heldKey) : undefined) ??
      findStillOffset(shown, layout, view, (key) => !key.startsWith(DecorationKeyPrefix)) ??
      findStillOffset(shown, layout, view, () => true);
    if (still !== undefined) return { scrollTop: still, minHeight: still && still + viewHeight };
    const maxTop = Math.max(0, heightOf(layout) - viewHeight);
    return { scrollTop: Math.min(scrollTop, maxTop), minHeight: 0 };
  }
  function resolvePosition() {
    const { layout: shown, scrollTop, minHeight } = screen.current;
    if (shown === layout) return { scrollTop, minHeight, isMoved: false };
    // The last known offset will do for rows that stay where they are, as when a page follows them.
    // Reading the exact one would lay out the page right now.
    const unread = resolvePositionFrom(scrollTop);
    if (unread.scrollTop === scrollTop) return { ...unread, isMoved: false };
    return { ...resolvePositionFrom(viewportRef.current?.scrollTop ?? 0), isMoved: true };
  }
  function getRange(top: number) {
    const { viewHeight, overscanPx: margin } = screen.current;
    return rangeBetween(layout, top - margin, top + viewHeight + margin);
  }

  const position = resolvePosition();
  const [start, end] = getRange(position.scrollTop);
  const rendered = useMemo(() => entries.slice(start, end), [entries, start, end]);

  useLayoutEffect(() => {
    const viewport = viewportRef.current;
    if (!viewport) return;
    if (screen.current.layout !== layout) {
      const { isMoved, ...shown } = position;
      const { scrollTop, aimingTop } = screen.current;
      const isAiming = !holdsStillAtTop && (scrollTop === 0 || scrollTop === aimingTop);
      Object.assign(screen.current, shown, { layout, heldKey: undefined });
      if (isMoved && viewport.scrollTop !== shown.scrollTop) viewport.scrollTop = shown.scrollTop;
      if (isMoved && isAiming) {
        // The browser rounds the offset to the pixels of the screen.
        screen.current.scrollTop = viewport.scrollTop;
        screen.current.aimingTop = viewport.scrollTop;
        if (scrollTop === 0) showTopWhenPointerRests();
      }
    }
    // A focused control goes away with its row.
    if (lastFocused.current?.isConnected === false) {
      lastFocused.current = undefined;
      const { activeElement, body } = viewport.ownerDocument;
      if (activeElement === body) viewport.focus({ preventScroll: true });
    }
  });

  const followPress = useFollowPress(() => {
    const hasChanged = pressedEntries.current !== latestEntries;
    pressedEntries.current = undefined;
    if (hasChanged) rerender();
  });

  function holdWhilePressed(): void {
    pressedEntries.current = entries;
    followPress();
  }

  function showTopWhenPointerRests(): void {
    const restMs = lastAimedAt.current + aimingMs - performance.now();
    setTimeout(() => {
      const viewport = viewportRef.current;
      if (!viewport || screen.current.aimingTop !== viewport.scrollTop) return;
      if (performance.now() - lastAimedAt.current < aimingMs) showTopWhenPointerRests();
      else endAiming(viewport);
    }, restMs);
  }

  const endAiming = useEffectEvent((viewport: HTMLElement) => {
    screen.current.aimingTop = undefined;
    // The user may have begun to select rows meanwhile.
    if (holdsStillAtTop) onScroll?.(viewport.scrollTop);
    else viewport.scrollTop = 0;
  });

  function readViewport() {
    const viewport = viewportRef.current;
    // A hidden tab has no size.
    if (!viewport?.clientHeight) return;
    const { scrollTop, clientHeight: viewHeight } = viewport;
    const isAiming = scrollTop === screen.current.aimingTop;
    if (!isAiming) screen.current.aimingTop = undefined;
    const needed = scrollTop === 0 ? 0 : scrollTop + viewHeight;
    const minHeight = Math.min(screen.current.minHeight, needed);
    const losesSlack = screen.current.minHeight > Math.max(minHeight, heightOf(layout));
    const isMeasured = true;
    Object.assign(screen.current, { scrollTop, viewHeight, isMeasured, minHeight, overscanPx });
    const [nextStart, nextEnd] = getRange(scrollTop);
    if (nextStart !== start || nextEnd !== end || losesSlack) rerender();
    if (!isAiming) onScroll?.(scrollTop);
  }

  const handleResize = useEffectEvent(readViewport);
  useEffect(() => {
    const observer = new ResizeObserver(() => handleResize());
    if (viewportRef.current) observer.observe(viewportRef.current);
    return () => observer.disconnect();
  }, []);

  const reportRendered = useEffectEvent((shown: readonly Entry[]) =>
    onRenderedChange?.(shown, entries.length - end),
  );
  useEffect(() => reportRendered(rendered), [rendered]);

  useImperativeHandle(ref, () => {
    function scrollTo(top: number) {
      if (viewportRef.current) viewportRef.current.scrollTop = top;
      screen.current.scrollTop = top;
      rerender();
    }
    function scrollIntoView(key: string) {
      const { layout: shown, scrollTop, isMeasured } = screen.current;
      const measured = isMeasured ? undefined : viewportRef.current?.clientHeight;
      const viewHeight = measured || screen.current.viewHeight;
      const index = shown.entries.findIndex((entry) => entry.key === key);
      if (index < 0) return;
      const isDecoration = (entry?: ListEntry) => entry?.key.startsWith(DecorationKeyPrefix);
      const followsHeader =
        !isDecoration(shown.entries[index]) && isDecoration(shown.entries[index - 1]);
      const top = topOf(shown, followsHeader ? index - 1 : index);
      const bottom = topOf(shown, index + 1);
      if (top < scrollTop) scrollTo(top);
      else if (bottom > scrollTop + viewHeight) scrollTo(Math.min(top, bottom - viewHeight));
    }
    return {
      scrollIntoView,
      hold(key) {
        screen.current.heldKey = key;
      },
      isInView() {
        const viewport = viewportRef.current;
        const isShown = viewport?.checkVisibility({ visibilityProperty: true });
        return Boolean(viewport && isShown && hasIntersectionWithViewPort(viewport));
      },
      scrollToTop: () => scrollTo(0),
      focus: (options) => viewportRef.current?.focus({ preventScroll: true, ...options }),
    };
  }, []);

  // The tab was in the background when its rows came.
  useFrameFocus(viewportRef, () =>
    viewportRef.current?.focus({ preventScroll: true, focusVisible: false }),
  );

  const height = Math.max(heightOf(layout), position.minHeight);
  const isActiveRendered = rendered.some(({ key }) => key === activeEntry?.key);
  return (
    <Frame
      onFocus={({ target }) => {
        lastFocused.current = target;
      }}
      onPointerMove={() => {
        lastAimedAt.current = performance.now();
      }}
      onPointerLeave={() => {
        lastAimedAt.current = Number.NEGATIVE_INFINITY;
      }}
    >
      <Viewport
        {...viewportProps}
        ref={viewportRef}
        aria-rowcount={entries.length}
        aria-activedescendant={isActiveRendered ? activeEntry?.elementId : undefined}
        tabIndex={0}
        onScroll={readViewport}
      >
        <div style={{ height }} onPointerDown={holdWhilePressed}>
          {rendered.map((entry, offset) => (
            // biome-ignore lint/a11y: the list has the focus, and is virtual.
            <div
              key={entry.key}
              role="row"
              aria-rowindex={start + offset + 1}
              style={{ top: topOf(layout, start + offset), height: entry.height }}
            >
              {renderEntry(entry, start + offset)}
            </div>
          ))}
        </div>
      </Viewport>
      <Scrollbar
        ref={scrollbarRef}
        aria-hidden
        tabIndex={-1}
        onFocus={() => viewportRef.current?.focus({ preventScroll: true })}
      >
        <div style={{ height }} />
      </Scrollbar>
    </Frame>
  );
}
