/*
 * Draws the draggable dots and the menu for the local selection in a layer on the document's body.
 * The bars painted inside the editor register themselves in the mobile state; here their positions
 * are read back from the page and turned into screen coordinates for the dots. Measuring is
 * throttled and runs on scrolling, resizing and newly painted selections, so the places can lag
 * behind the selection for a moment. Whether anything shows at all is decided during rendering,
 * from the focus and the mobile state.
 */
import { useContext, useEffect, useMemo, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { EngineController } from '../../engine/index.ts';
import { useStore } from '../../engine/useStore.ts';
import type { AnyPoint } from '../../model/index.ts';
import type { Appearances } from '../caret/appearances.ts';
import { ScrollableContainerContext } from '../content/scrollContexts.ts';
import { measureZoom } from '../content/useZoom.ts';
import type { MenuEntry } from '../contextMenu/contextMenu.ts';
import { useEveryChange } from '../controllerContext.ts';
import { Selector } from '../dom/Selector.ts';
import type { ScrollTarget } from '../dom/scrolling.ts';
import { throttle } from '../throttle.ts';
import { BAR_DOT_HEIGHT, BAR_DOT_WIDTH, BAR_WIDTH, type DotPlace, DragDot } from './DragDot.tsx';
import { useDraggingScroll } from './dragScroll.ts';
import { MobileMenu } from './MobileMenu.tsx';
import {
  getShouldRenderHandles,
  type HandleType,
  type MenuPlacement,
  type MobileOptions,
  showMobileMenu,
  updateMobileState,
} from './mobileState.ts';
import {
  findClosestScrollable,
  getScrollableContainerInfo,
  getSelectionOutline,
  type Outline,
} from './outline.ts';
import { useTouchSelection } from './useTouchSelection.ts';

/** In milliseconds. */
const MEASURE_INTERVAL = 100;

/**
 * Null stands for something that has no place now: a dot that is scrolled out of sight or whose
 * bar is gone, or a selection with nothing painted.
 */
interface Measured {
  start: DotPlace | null;
  end: DotPlace | null;
  outline: Outline | null;
}

/**
 * One shared object, so that setting it again while nothing is shown causes no further render.
 */
const nothing: Measured = { start: null, end: null, outline: null };

/**
 * Gives the place of a dot in screen coordinates, or null if its bar is not in the page or lies
 * outside the scrolled area.
 */
function measureDot(
  type: HandleType,
  bar: Element | null | undefined,
  point: AnyPoint,
  content: Element,
  scroller: ScrollTarget,
): DotPlace | null {
  if (!bar?.isConnected) return null;
  const { left: barLeft, top, bottom } = bar.getBoundingClientRect();
  // The start's dot is centred on the bar's left edge and the end's on its right edge. For a bar
  // at 100 with a width of 2, the lefts are 100 - 14 = 86 and 100 - 14 + 2 = 88.
  const left = barLeft - BAR_DOT_WIDTH / 2 + (type === 'end' ? BAR_WIDTH : 0);
  const { scrollerTop, height } = getScrollableContainerInfo(scroller);
  // A bar that is partly in view keeps its dot; only one wholly above or below the scroller loses
  // it.
  if (bottom <= scrollerTop || top >= scrollerTop + height) return null;
  // Text in a scrollable element of its own can move sideways out of the content, so here the
  // horizontal position has to be checked as well.
  if (findClosestScrollable(point.key, content)) {
    const view = content.getBoundingClientRect();
    const style = getComputedStyle(content);
    const from = view.left + Number.parseFloat(style.paddingLeft) - BAR_DOT_WIDTH;
    const to = view.right - Number.parseFloat(style.paddingRight) - BAR_DOT_WIDTH / 2;
    if (left < from || left > to) return null;
  }
  // The start's dot sits on top of its bar and the end's hangs below it, so the two stay apart
  // even on a single line.
  return { left, top: type === 'start' ? top - BAR_DOT_HEIGHT : bottom };
}

/** The user's own selection, without those of others. */
function getLocalOutline(appearances: Appearances, content: Element): Outline | null {
  // Other users' records are left out, or the menu would be placed around their selections too.
  const own = new Map(
    Array.from(appearances, ([slot, records]) => [slot, records.filter((each) => !each.isRemote)]),
  );
  const zoomer = content.querySelector<HTMLElement>(`[${Selector.zoomer}]`);
  const outline = getSelectionOutline(own, measureZoom(zoomer));
  // A top that is not finite means that no rectangle went into the outline, and then there is
  // nothing to put a menu beside.
  return Number.isFinite(outline.top) ? outline : null;
}

/** Measures where the dots and the menu belong, at most every 100 ms, once the frame has begun. */
function useMeasured(
  controller: EngineController,
  content: Element | null,
  scroller: ScrollTarget,
): Measured {
  const [measured, setMeasured] = useState(nothing);
  const appearances = useStore(controller.store, ({ selection }) => selection?.appearances);
  // The throttled function and its pending frame belong to one controller, content and scroller.
  // When one of these changes, a new pair is made and the cleanup below cancels the old one, so
  // that it can't report places for the old content.
  const { throttled, cancel } = useMemo(() => {
    let frame = 0;
    const measure = () => {
      const { mobile, selection } = controller.getState();
      // Checked inside the frame, because the editor may have left the page since the measurement
      // was asked for.
      if (!content?.isConnected || !mobile || !selection) return setMeasured(nothing);
      const { document, selection: selected } = controller.value;
      const points = selected.sort(document);
      // A collapsed selection has no dots, but its outline is still measured, so that the menu can
      // be shown at a caret.
      const measureEnd = (type: HandleType) =>
        selected.isCollapsed
          ? null
          : measureDot(type, mobile.edgeRef[type].current, points[type], content, scroller);
      setMeasured({
        start: measureEnd('start'),
        end: measureEnd('end'),
        outline: getLocalOutline(selection.appearances, content),
      });
    };
    const throttled = throttle(() => {
      // Leaves at most one frame pending, which reads the state as it is when the frame runs.
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(measure);
    }, MEASURE_INTERVAL);
    // Both have to go: the throttle may still hold back a call, and a frame may already be
    // requested.
    const cancel = () => {
      throttled.cancel();
      cancelAnimationFrame(frame);
    };
    return { throttled, cancel };
  }, [controller, content, scroller]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what is painted has moved.
  useEffect(() => throttled(), [throttled, appearances]);
  useEffect(() => {
    const measure = () => throttled();
    // Scroll events of inner elements don't bubble, but capturing on the window catches them all
    // the same. Removing the listener needs the same capture flag.
    window.addEventListener('scroll', measure, { capture: true, passive: true });
    window.addEventListener('resize', measure);
    return () => {
      window.removeEventListener('scroll', measure, { capture: true });
      window.removeEventListener('resize', measure);
      cancel();
    };
  }, [throttled, cancel]);
  return measured;
}

export interface DotAndMenuProps extends Pick<MobileOptions, 'onContextMenuClick'> {
  controller: EngineController;
  contextMenuPlacement: MenuPlacement;
  disableContextMenuCollisionDetection: boolean;
}

/** The dots at the ends of the selection and the menu beside it, above everything in the page. */
export function SelectionDotAndMenu({
  controller,
  onContextMenuClick,
  contextMenuPlacement,
  disableContextMenuCollisionDetection,
}: DotAndMenuProps) {
  useEveryChange();
  const marker = useRef<HTMLSpanElement>(null);
  const [content, setContent] = useState<Element | null>(null);
  // The hidden marker is rendered inside the editor and leads to the content element around it.
  // Until this effect has run, content is null and no layer is drawn.
  useEffect(() => {
    setContent(marker.current?.closest(`[${Selector.content}]`) ?? null);
  }, []);
  const scroller = useContext(ScrollableContainerContext) ?? window;
  const { handleDragStart, handleDragging, handleDragEnd } = useDraggingScroll(
    scroller,
    controller,
  );
  useTouchSelection(controller, content);
  const mobile = useStore(controller.store, (state) => state.mobile);
  const { start, end, outline } = useMeasured(controller, content, scroller);
  const { isFocused, selection } = controller.value;

  const isActive = isFocused && getShouldRenderHandles(controller);
  // The menu belongs to the selection it was opened for: once the selection has another view key,
  // it disappears. It also stays away while a dot is being dragged.
  const isMenuShown =
    isActive &&
    mobile?.contextMenuVisible &&
    !mobile.draggingSelection &&
    mobile.focusedSelection?.viewKey === selection.viewKey;
  const entries = isMenuShown
    ? (controller.run('contextMenu') ?? []).filter(
        ({ options }) => options?.mobile && !options.disable,
      )
    : [];
  // Hides the menu before running the entry, so that an entry that changes the selection can bring
  // it back below. The view key of the last render is compared with the one after the action.
  const choose = (entry: MenuEntry) => {
    updateMobileState(controller, { contextMenuVisible: false });
    if (onContextMenuClick) onContextMenuClick(entry, controller);
    else if (entry.action) controller.run('onAction', { payload: {}, ...entry.action });
    const { selection: selected } = controller.value;
    // Who has selected something wants to do something with it.
    if (selected.isExpanded && selected.viewKey !== selection.viewKey) showMobileMenu(controller);
  };
  const callbacks = {
    onDragStart: handleDragStart,
    onDragging: handleDragging,
    // The scrolling that goes with the drag is ended first; then the menu returns for the
    // selection the finger has left.
    onDragEnd: () => {
      handleDragEnd();
      showMobileMenu(controller);
    },
  };
  const dot = content && { controller, content, callbacks };
  return (
    <>
      <span ref={marker} hidden />
      {isActive &&
        dot &&
        createPortal(
          <div
            {...{ [Selector.notEditable]: 'true', [Selector.avoidClickFocus]: 'true' }}
            style={layerStyle}
          >
            {selection.isExpanded && (
              <>
                <DragDot type="start" place={start} {...dot} />
                <DragDot type="end" place={end} {...dot} />
              </>
            )}
            {entries.length > 0 && outline && (
              <MobileMenu
                entries={entries}
                outline={outline}
                placement={contextMenuPlacement}
                disableCollisionDetection={disableContextMenuCollisionDetection}
                onChoose={choose}
              />
            )}
          </div>,
          document.body,
        )}
    </>
  );
}

/** Above the panel or pop-up that the editor is in. */
const layerStyle = { position: 'relative', zIndex: 10_000 } as const;
