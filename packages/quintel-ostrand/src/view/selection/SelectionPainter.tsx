import { type CSSProperties, memo, useEffect, useLayoutEffect, useReducer, useRef } from 'react';
import type { EngineController } from '../../engine/index.ts';
import type { Appearances } from '../caret/appearances.ts';
import { moveLocalCaret } from '../caret/LocalCaret.tsx';
import { useControllerContext, useEveryChange } from '../controllerContext.ts';
import { getLocalCaretPosDetail } from '../dom/caretGeometry.ts';
import { Selector } from '../dom/Selector.ts';
import { type ScrollTarget, scrollCaretIntoView, scrollToSelection } from '../dom/scrolling.ts';
import { measureSelections, shouldReveal } from './measureSelection.ts';
import { SelectionAppearances } from './SelectionAppearances.tsx';

const wrapperStyle: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  pointerEvents: 'none',
};

const noAppearances: Appearances = new Map();

interface PainterProps {
  content: { readonly current: HTMLElement | null };
  getScrollContainer: () => ScrollTarget;
  zoom: number;
}

/** Shows the selection, which the page itself doesn't know. */
export function SelectionPainter({ content, getScrollContainer, zoom }: PainterProps) {
  const { controller } = useControllerContext();
  const wrapper = useRef<HTMLDivElement>(null);
  const shown = useRef('');
  useEveryChange();
  const [, measureAgain] = useReducer((count: number) => count + 1, 0);
  // Other blocks of a long document may have moved the selected ones.
  useEffect(() => controller.subscribe(({ visibles$ }) => visibles$, measureAgain), [controller]);
  useEffect(() => followLayout(content.current, measureAgain), [content]);
  // After everything else has rendered: this reads the layout once.
  useLayoutEffect(() => {
    const { current: root } = content;
    if (!root || !wrapper.current) return;
    const appearances = measureSelections(controller, root, wrapper, zoom);
    // Once everything is read: writing in between would lay out the page again.
    const paint = () => controller.getState().selection?.updateAppearances(appearances);
    const { selection, isFocused } = controller.value;
    const place = isFocused ? selection.viewKey : '';
    if (place !== '' && place !== shown.current && shouldReveal(selection)) {
      // Once its block is there, the next rendering brings the caret itself into sight.
      if (controller.virtualizeManager?.scrollToUnmountedBlock(selection.focus.key)) {
        paint();
        return;
      }
      if (reveal(controller, root, getScrollContainer())) {
        // The caret is elsewhere in the window now, which the text area has to know.
        measureSelections(controller, root, wrapper, zoom);
      }
    }
    paint();
    shown.current = place;
  });
  return (
    <div {...{ [Selector.selectionLayer]: controller.value.document.key }}>
      <div ref={wrapper} style={wrapperStyle} />
      <StoredAppearances controller={controller} />
    </div>
  );
}

/** Lines wrap elsewhere when the editor's width changes, and pictures move the text when they load. */
function followLayout(root: Element | null, measureAgain: () => void): (() => void) | undefined {
  if (!root) return undefined;
  const observer = new ResizeObserver(measureAgain);
  observer.observe(root);
  return () => observer.disconnect();
}

/** Scrolls until the selection's focus is in sight. Returns whether the painted caret moved. */
function reveal(controller: EngineController, root: Element, scroller: ScrollTarget): boolean {
  const { selection } = controller.value;
  const painted = getLocalCaretPosDetail(controller);
  if (selection.isExpanded || painted?.point !== selection.focus) {
    scrollToSelection(selection, root, scroller, controller);
    return false;
  }
  const { top, height } = painted.caret;
  return scrollCaretIntoView({ top, bottom: top + height }, scroller);
}

/** The user's caret, if nothing else is painted. */
function getOnlyCaret(appearances: Appearances | undefined) {
  const [[wrapper, records] = []] = appearances ?? [];
  const [record] = records ?? [];
  if (!record || appearances?.size !== 1 || records?.length !== 1 || record.isRemote) return null;
  const { appearance: position, color, selection } = record;
  return 'height' in position ? { wrapper, position, color, selection } : null;
}

/** Whether the caret has only moved within its text, and was moved in the page, too. */
function followCaret(
  controller: EngineController,
  appearances: Appearances | undefined,
  previous: Appearances | undefined,
): boolean {
  const [before, caret] = [getOnlyCaret(previous), getOnlyCaret(appearances)];
  const isSame =
    before !== null &&
    caret !== null &&
    before.wrapper === caret.wrapper &&
    before.color === caret.color &&
    before.position.height === caret.position.height &&
    before.selection.focus.key === caret.selection.focus.key;
  // Plug-ins that paint carets themselves, or beside them, hear of each move.
  const isOwn =
    controller.countHooks('renderCaret') === 1 && !controller.hasHook('renderSelectionWidgets');
  if (!isSame || !isOwn || !moveLocalCaret(controller, caret)) return false;
  controller.perfEnd('selection');
  return true;
}

/** Renders when the painter has measured, which it does after each change. */
const StoredAppearances = memo(function StoredAppearances({
  controller,
}: {
  controller: EngineController;
}) {
  const { store } = controller;
  const [, rerender] = useReducer((count: number) => count + 1, 0);
  const { isFocused } = controller.value;
  const { readOnly } = controller;
  useLayoutEffect(
    () =>
      store.subscribe(
        ({ selection }) => selection?.appearances,
        (appearances, previous) => {
          const isAsRendered =
            controller.value.isFocused === isFocused && controller.readOnly === readOnly;
          if (!isAsRendered || !followCaret(controller, appearances, previous)) rerender();
        },
      ),
    [controller, store, isFocused, readOnly],
  );
  return (
    <SelectionAppearances
      appearances={store.getState().selection?.appearances ?? noAppearances}
      isFocused={isFocused}
      controller={controller}
    />
  );
});
