import { type CSSProperties, useEffect, useLayoutEffect, useReducer, useRef } from 'react';
import type { EngineController } from '../../engine/index.ts';
import { useStore } from '../../engine/useStore.ts';
import type { Appearances } from '../caret/appearances.ts';
import { useControllerContext, useEveryChange } from '../controllerContext.ts';
import { Selector } from '../dom/Selector.ts';
import { type ScrollTarget, scrollToSelection } from '../dom/scrolling.ts';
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
}

/** Shows the selection, which the page itself doesn't know. */
export function SelectionPainter({ content, getScrollContainer }: PainterProps) {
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
    const appearances = measureSelections(controller, root, wrapper);
    controller.getState().selection?.updateAppearances(appearances);
    const { selection, isFocused } = controller.value;
    const place = isFocused ? selection.viewKey : '';
    if (place !== '' && place !== shown.current && shouldReveal(selection)) {
      // Once its block is there, the next rendering brings the caret itself into sight.
      if (controller.virtualizeManager?.scrollToUnmountedBlock(selection.focus.key)) return;
      scrollToSelection(selection, root, getScrollContainer(), controller);
    }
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

function StoredAppearances({ controller }: { controller: EngineController }) {
  const appearances = useStore(controller.store, ({ selection }) => selection?.appearances);
  const { isFocused } = controller.value;
  return (
    <SelectionAppearances
      appearances={appearances ?? noAppearances}
      isFocused={isFocused}
      controller={controller}
    />
  );
}
