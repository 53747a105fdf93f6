import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import type { EngineController } from '../../engine/index.ts';
import { type AnyPoint, pointAtDistance, type Selection } from '../../model/index.ts';
import { useControllerStatic } from '../controllerContext.ts';
import { findCaretPosition } from '../dom/caretLocation.ts';
import { Selector } from '../dom/Selector.ts';

/** Input methods open their window at the text area. */
export const SHOULD_FOLLOW_CARET = true;

const wrapperStyle: CSSProperties = {
  position: 'fixed',
  top: 'var(--caret-top, 0)',
  left: 'var(--caret-left, 0)',
  width: 1,
  height: '1.2em',
  overflow: 'hidden',
  opacity: 0,
  pointerEvents: 'none',
  // Its changes lay out nothing else.
  contain: 'strict',
};

const areaStyle: CSSProperties = {
  display: 'block',
  width: '100%',
  height: '100%',
  margin: 0,
  padding: 0,
  border: 0,
  outline: 'none',
  resize: 'none',
  overflow: 'hidden',
  font: 'inherit',
  lineHeight: 1.2,
  whiteSpace: 'pre',
};

interface HiddenTextareaProps extends ComponentProps<'textarea'> {
  selection: Selection;
  /** Where the document is shown. */
  root: { readonly current: Element | null };
}

/** Takes the user's keys. It follows the caret, although nobody sees it. */
export function HiddenTextarea({ selection, root, ...props }: HiddenTextareaProps) {
  const controller = useControllerStatic();
  const wrapper = useRef<HTMLDivElement>(null);
  usePointPosition(wrapper, getCaretPoint(controller, selection), selection.isHanging, root);
  return createPortal(
    <div ref={wrapper} {...{ [Selector.hidden]: 'true' }} style={wrapperStyle}>
      <textarea
        rows={1}
        wrap="off"
        spellCheck={false}
        autoComplete="off"
        autoCorrect="off"
        autoCapitalize="none"
        tabIndex={-1}
        {...{ [Selector.input]: 'true' }}
        {...props}
        style={areaStyle}
      />
    </div>,
    document.body,
  );
}

function getCaretPoint(controller: EngineController, { anchor }: Selection): AnyPoint {
  const parent = controller.value.document.getParent(anchor.key);
  const isInVoid = parent !== undefined && Boolean(controller.query('isVoid', parent));
  return isInVoid ? controller.query(pointAtDistance, anchor, -1) : anchor;
}

export function usePointPosition(
  wrapper: { readonly current: HTMLElement | null },
  point: AnyPoint | null,
  isHanging: boolean,
  root: { readonly current: Element | null },
): void {
  useLayoutEffect(() => {
    const { current: element } = wrapper;
    if (!SHOULD_FOLLOW_CARET || !point || !element || !root.current) return;
    const location = findCaretPosition(point, isHanging ? 'start' : 'end', root.current);
    if (!location) return;
    element.style.setProperty('--caret-top', `${location.clientTop}px`);
    element.style.setProperty('--caret-left', `${location.clientLeft}px`);
    element.style.fontSize = `${location.height}px`;
  });
}
