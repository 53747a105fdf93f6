import { type ComponentProps, type CSSProperties, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import type { EngineController } from '../../engine/index.ts';
import { type AnyPoint, pointAtDistance, type Selection } from '../../model/index.ts';
import { useControllerStatic, useEveryChange } from '../controllerContext.ts';
import { getLocalCaretPosDetail } from '../dom/caretGeometry.ts';
import { findCaretPosition } from '../dom/caretLocation.ts';
import { Selector } from '../dom/Selector.ts';
import { isLentToMenu } from './lendTextareaToMenu.ts';

/** Input methods open their window at the text area. */
export const SHOULD_FOLLOW_CARET = true;

const wrapperStyle: CSSProperties = {
  position: 'fixed',
  top: 0,
  left: 0,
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
  /** Where the document is shown. */
  root: { readonly current: Element | null };
}

/** Takes the user's keys. It follows the caret, although nobody sees it. */
export function HiddenTextarea({ root, ...props }: HiddenTextareaProps) {
  const wrapper = useRef<HTMLDivElement>(null);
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
      <CaretFollower wrapper={wrapper} root={root} />
    </div>,
    document.body,
  );
}

function getCaretPoint(controller: EngineController, { anchor }: Selection): AnyPoint {
  const parent = controller.value.document.getParent(anchor.key);
  const isInVoid = parent !== undefined && Boolean(controller.query('isVoid', parent));
  return isInVoid ? controller.query(pointAtDistance, anchor, -1) : anchor;
}

/** Where the painted caret is, or else where the point would have one. */
function findPlace(
  controller: EngineController,
  point: AnyPoint,
  isHanging: boolean,
  root: Element,
) {
  const { selection, composing } = controller.value;
  const caret = getLocalCaretPosDetail(controller);
  if (caret?.point === point && composing === '' && selection.isCollapsed) return caret.caret;
  const location = findCaretPosition(point, isHanging ? 'start' : 'end', root);
  return location && { ...location, left: location.clientLeft, top: location.clientTop };
}

export function usePointPosition(
  wrapper: { readonly current: HTMLElement | null },
  point: AnyPoint | null,
  isHanging: boolean,
  root: { readonly current: Element | null },
): void {
  const controller = useControllerStatic();
  useLayoutEffect(() => {
    const { current: element } = wrapper;
    if (!SHOULD_FOLLOW_CARET || !point || !element || !root.current) return;
    const place = findPlace(controller, point, isHanging, root.current);
    if (!place || isLentToMenu(element)) return;
    // Unlike its offsets, this lays out nothing.
    element.style.translate = `${place.left}px ${place.top}px`;
    const fontSize = `${place.height}px`;
    if (element.style.fontSize !== fontSize) element.style.fontSize = fontSize;
  });
}

interface CaretFollowerProps {
  wrapper: { readonly current: HTMLElement | null };
  root: { readonly current: Element | null };
}

function CaretFollower({ wrapper, root }: CaretFollowerProps) {
  const controller = useControllerStatic();
  useEveryChange();
  const { selection } = controller.value;
  usePointPosition(wrapper, getCaretPoint(controller, selection), selection.isHanging, root);
  return null;
}
