import { type ReactNode, useEffect, useId, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { floatingPanelCss, keepEditorFocus, POPOVER_Z_INDEX } from '../popovers/panelStyles.ts';

interface Point {
  left: number;
  top: number;
}

/** The quadrant of `current` as seen from `origin`; equal coordinates count as left and top. */
export function calculatePointRelativePosition(origin: Point, current: Point) {
  const isRight = current.left > origin.left;
  if (current.top > origin.top) return isRight ? 'bottomRight' : 'bottomLeft';
  return isRight ? 'topRight' : 'topLeft';
}

const panelSize = { width: 296, height: 280 };

const Panel = styled.div`
  ${floatingPanelCss}
  position: fixed;
  z-index: ${POPOVER_Z_INDEX};
  display: flex;
  flex-direction: column;
  width: ${panelSize.width}px;
  max-height: ${panelSize.height}px;

  > [role='listbox'] {
    overflow-y: auto;
  }
`;

const Item = styled.div`
  display: flex;
  align-items: center;
  gap: 8px;
  padding: 4px 8px;
  border-radius: ${({ theme }) => theme.radiusTertiary};
  cursor: pointer;

  &:hover,
  &[aria-selected='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

export function ScrollInToViewWhenFocusedItem(props: {
  children: ReactNode;
  focused: boolean;
  onClick: () => void;
}) {
  const item = useRef<HTMLDivElement>(null);
  const id = useId();
  useEffect(() => {
    if (!props.focused) return;
    item.current?.scrollIntoView({ block: 'nearest' });
    // The body keeps the focus, and this has screen readers read out the item.
    const { activeElement } = document;
    activeElement?.setAttribute('aria-activedescendant', id);
    return () => activeElement?.removeAttribute('aria-activedescendant');
  }, [props.focused, id]);
  return (
    <Item ref={item} id={id} role="option" aria-selected={props.focused} onClick={props.onClick}>
      {props.children}
    </Item>
  );
}

/** An element, a range, or where either is in the page while it belongs to a frame. */
export type SuggestionAnchor = Pick<Element, 'getBoundingClientRect'>;

/** A list next to the caret that opens towards the side of the window with room for it. */
export function SuggestionPanel(props: {
  anchor: SuggestionAnchor;
  label: string;
  children: ReactNode;
  footer?: ReactNode;
}) {
  const [, refresh] = useState<Event>();
  useEffect(() => {
    document.addEventListener('scroll', refresh, true);
    return () => document.removeEventListener('scroll', refresh, true);
  }, []);

  const rect = props.anchor.getBoundingClientRect();
  const lastFit = { left: innerWidth - panelSize.width, top: innerHeight - panelSize.height - 8 };
  const quadrant = calculatePointRelativePosition(lastFit, { left: rect.left, top: rect.bottom });
  const style = {
    ...(quadrant.endsWith('Right') ? { right: 8 } : { left: rect.left }),
    ...(quadrant.startsWith('bottom')
      ? { bottom: innerHeight - rect.top + 4 }
      : { top: rect.bottom + 4 }),
  };
  return createPortal(
    <Panel style={style} onMouseDown={keepEditorFocus}>
      <div role="listbox" aria-label={props.label}>
        {props.children}
      </div>
      {props.footer}
    </Panel>,
    document.body,
  );
}
