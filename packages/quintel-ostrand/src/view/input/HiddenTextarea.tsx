/*
 * Makes an invisible text area at the end of the page's body and keeps it where the caret is. The
 * wrapper around it belongs to React, while the text area is created by a layout effect, handed
 * out through `ref`, and given its attributes after each render. A child component reads the
 * selection, finds the caret's place in the window and moves the wrapper there. Both halves share
 * nothing but the wrapper's ref.
 */
import { type CSSProperties, type RefObject, useLayoutEffect, useRef } from 'react';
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

/**
 * Fixed at the window's corner, so that a translation by window coordinates puts it right at the
 * caret. It is transparent rather than `display: none`, which would keep the text area from having
 * the focus.
 */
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

const areaStyle = `
  display: block; width: 100%; height: 100%; margin: 0; padding: 0; border: 0; outline: none;
  resize: none; overflow: hidden; font: inherit; line-height: 1.2; white-space: pre;
`;

/**
 * These go through `setAttribute`, hence the HTML names and the strings. With a tabindex of -1,
 * scripts can focus the text area but the Tab key passes it by.
 */
const areaAttributes = {
  rows: '1',
  wrap: 'off',
  spellcheck: 'false',
  autocomplete: 'off',
  autocorrect: 'off',
  autocapitalize: 'none',
  tabindex: '-1',
  [Selector.input]: 'true',
  style: areaStyle,
};

interface HiddenTextareaProps {
  ref: RefObject<HTMLTextAreaElement | null>;
  /** Where the document is shown. */
  root: { readonly current: Element | null };
  id: string;
  readOnly: boolean;
  placeholder: string;
  'aria-label'?: string | undefined;
  'aria-labelledby'?: string | undefined;
}

/**
 * Takes the user's keys. It follows the caret, although nobody sees it. React knows only the element
 * around it: it compares and restores the value of its own text fields at every key.
 */
export function HiddenTextarea({ ref, root, readOnly, ...texts }: HiddenTextareaProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  // Has to stand before the next effect: effects run in their order, and that one fills in the
  // text area made here.
  useLayoutEffect(() => {
    const area = document.createElement('textarea');
    setAttributes(area, areaAttributes);
    wrapper.current?.append(area);
    ref.current = area;
    return () => {
      area.remove();
      ref.current = null;
    };
  }, [ref]);
  // Without dependencies it runs after each render, which also covers a text area that a changed
  // `ref` has just brought.
  useLayoutEffect(() => {
    if (!ref.current) return;
    ref.current.readOnly = readOnly;
    // Even an empty one gets an element, whose style follows every letter.
    setAttributes(ref.current, { ...texts, placeholder: texts.placeholder || undefined });
  });
  return (
    <>
      {createPortal(
        <div ref={wrapper} {...{ [Selector.hidden]: 'true' }} style={wrapperStyle} />,
        document.body,
      )}
      <CaretFollower wrapper={wrapper} root={root} />
    </>
  );
}

function setAttributes(area: Element, attributes: Record<string, string | undefined>): void {
  for (const [name, text] of Object.entries(attributes)) {
    if (text === undefined) area.removeAttribute(name);
    else area.setAttribute(name, text);
  }
}

/**
 * An anchor inside a void node is replaced by the point one step before it.
 */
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
  // The painted caret is taken only if it belongs to this very point object, nothing is being
  // composed and the selection is collapsed. Otherwise the place is measured in the page.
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
    // The wrapper is 1.2em high and the text area inherits its font, so this one value sizes both:
    // a caret of 20 pixels makes a wrapper of 24.
    const fontSize = `${place.height}px`;
    if (element.style.fontSize !== fontSize) element.style.fontSize = fontSize;
  });
}

interface CaretFollowerProps {
  wrapper: { readonly current: HTMLElement | null };
  root: { readonly current: Element | null };
}

/**
 * A component of its own, so that following the caret renders nothing but this, and leaves the
 * text area's attributes alone.
 */
function CaretFollower({ wrapper, root }: CaretFollowerProps) {
  const controller = useControllerStatic();
  useEveryChange();
  const { selection } = controller.value;
  usePointPosition(wrapper, getCaretPoint(controller, selection), selection.isHanging, root);
  return null;
}
