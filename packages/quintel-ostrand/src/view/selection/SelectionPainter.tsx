import {
  type CSSProperties,
  Fragment,
  useEffect,
  useLayoutEffect,
  useReducer,
  useRef,
} from 'react';
import { createPortal } from 'react-dom';
import type { EngineController } from '../../engine/index.ts';
import { useStore } from '../../engine/useStore.ts';
import type { AppearanceRecord } from '../caret/appearances.ts';
import { Caret } from '../caret/Caret.tsx';
import { useControllerContext, useEveryChange } from '../controllerContext.ts';
import { cacheLocalCaret, getLocalCaretPos } from '../dom/caretGeometry.ts';
import { findCaretPosition } from '../dom/caretLocation.ts';
import { CURSOR_WIDTH } from '../dom/geometry.ts';
import { Selector } from '../dom/Selector.ts';
import { type ScrollTarget, scrollCaretIntoView } from '../dom/scrolling.ts';

const wrapperStyle: CSSProperties = {
  position: 'absolute',
  top: 0,
  left: 0,
  pointerEvents: 'none',
};

interface PainterProps {
  content: { readonly current: HTMLElement | null };
  getScrollContainer: () => ScrollTarget;
}

/** Shows the selection, which the page itself doesn't know. */
export function SelectionPainter({ content, getScrollContainer }: PainterProps) {
  const { controller } = useControllerContext();
  const wrapper = useRef<HTMLDivElement>(null);
  const shown = useRef('');
  useEveryChange();
  // Other blocks of a long document may have moved the one with the caret.
  const [, measureAgain] = useReducer((count: number) => count + 1, 0);
  useEffect(() => controller.subscribe(({ visibles$ }) => visibles$, measureAgain), [controller]);
  // After everything else has rendered: this reads the layout once.
  useLayoutEffect(() => {
    const { current: root } = content;
    if (!root || !wrapper.current) return;
    const record = measureCaret(controller, root, wrapper.current);
    controller
      .getState()
      .selection?.updateAppearances(new Map(record ? [[wrapper.current, [record]]] : []));
    const { selection, isFocused } = controller.value;
    const place = isFocused ? selection.viewKey : '';
    if (place !== '' && place !== shown.current) {
      // Once its block is there, the next rendering brings the caret itself into sight.
      if (controller.virtualizeManager?.scrollToUnmountedBlock(selection.focus.key)) return;
      if (record) revealCaret(controller, getScrollContainer());
    }
    shown.current = place;
  });
  return (
    <div {...{ [Selector.selectionLayer]: controller.value.document.key }}>
      <div ref={wrapper} style={wrapperStyle} />
      <SelectionAppearances />
    </div>
  );
}

function SelectionAppearances() {
  const { controller } = useControllerContext();
  const appearances = useStore(controller.store, ({ selection }) => selection?.appearances);
  const { isFocused } = controller.value;
  return Array.from(appearances ?? [], ([element, records], key) =>
    createPortal(
      records.map((record, index) => (
        <Fragment key={`caret-${String(index)}`}>
          <CaretOfRecord record={record} isFocused={isFocused} />
        </Fragment>
      )),
      element,
      String(key),
    ),
  );
}

function CaretOfRecord({ record, isFocused }: { record: AppearanceRecord; isFocused: boolean }) {
  const { controller } = useControllerContext();
  const { appearance, isRemote, partSelection, color } = record;
  if (!('left' in appearance)) return null;
  const props = { controller, isRemote, isFocused, color };
  return <Caret {...props} selection={partSelection} position={appearance} />;
}

function measureCaret(
  controller: EngineController,
  root: Element,
  wrapper: Element,
): AppearanceRecord | null {
  const { composing, selection } = controller.value;
  if (selection.isExpanded) return null;
  const { focus } = selection;
  const point = focus.isTextPoint && composing !== '' ? focus.moveForward(composing.length) : focus;
  const location = findCaretPosition(point, selection.isHanging ? 'start' : 'end', root);
  if (!location) return null;
  const { clientLeft: left, clientTop: top, height } = location;
  cacheLocalCaret(controller, { left, top, width: CURSOR_WIDTH, height }, wrapper);
  const base = wrapper.getBoundingClientRect();
  return {
    appearance: { left: left - base.left, top: top - base.top, height },
    isRemote: false,
    selection,
    color: 'currentcolor',
    partSelection: selection,
  };
}

function revealCaret(controller: EngineController, scrollContainer: ScrollTarget): void {
  const caret = getLocalCaretPos(controller);
  if (caret)
    scrollCaretIntoView({ top: caret.top, bottom: caret.top + caret.height }, scrollContainer);
}
