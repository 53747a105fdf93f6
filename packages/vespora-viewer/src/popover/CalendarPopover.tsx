import { EVENT_CLASS, useResizeObserver } from 'pall-calendar';
import { type ReactNode, type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react';
import { styled } from 'styled-components';
import { placePopover } from './placePopover.ts';
import { useEventListener } from './useEventListener.ts';

export interface CalendarPopoverProps {
  visible: boolean;
  /** The accessible name. */
  label: string;
  /** A positioned element that holds the popover. */
  parentRef: RefObject<HTMLElement | null>;
  children: ReactNode;
  getSelectedNode(): HTMLElement | undefined;
  /** What keeps the focus while the popover is open, such as a text that is being written beside the view. */
  getOuterFocus?(): Element | null;
  onVisibleChange(visible: boolean): void;
}

const Panel = styled.div`
  position: absolute;
  z-index: 10;
  box-sizing: border-box;
  width: max-content;
  max-width: calc(100% - 16px);
  max-height: calc(100% - 16px);
  overflow: auto;
  border: 1px solid var(--dt-color-border-fourth);
  border-radius: var(--dt-radius-primary);
  outline: none;
  background: var(--dt-color-background-elevated);
  box-shadow: var(--dt-box-shadow-m);

  &:empty {
    visibility: hidden;
  }
`;

const Mask = styled.div`
  position: fixed;
  inset: 0;
  z-index: 10;
`;

const eventSelector = `.${EVENT_CLASS}, .vsg-addons-dnd-event, [data-selected='1']`;
/** The host may ask something on behalf of the content, in a dialog that isn't part of it. */
const dialogSelector = '.ant-modal-root';

/** Keeps the popover beside the selected event. Where that is gone, it stays where it is. */
function usePopoverPosition(
  popover: RefObject<HTMLElement | null>,
  { getSelectedNode, parentRef }: CalendarPopoverProps,
) {
  function calPopoverPosition() {
    const anchor = getSelectedNode();
    if (!anchor || !popover.current || !parentRef.current) return;
    const { left, top } = placePopover(
      anchor.getBoundingClientRect(),
      popover.current.getBoundingClientRect(),
      parentRef.current.getBoundingClientRect(),
    );
    Object.assign(popover.current.style, { left: `${left}px`, top: `${top}px` });
  }
  useLayoutEffect(calPopoverPosition);
  useResizeObserver(popover, calPopoverPosition);
  useResizeObserver(parentRef, calPopoverPosition);
  useEventListener('scroll', calPopoverPosition, { target: parentRef, capture: true });
}

interface OpenPanelProps extends CalendarPopoverProps {
  onClickInside?(click: Event): void;
  /** The Tab key has left the content at either end. */
  onTabOut?(): void;
}

function OpenPanel(props: OpenPanelProps) {
  const panel = useRef<HTMLDivElement>(null);
  /** While the browser moves the focus, which it does right after the key. */
  const isTabbing = useRef(false);
  usePopoverPosition(panel, props);

  const takeFocus = useEffectEvent(() => {
    const { activeElement } = document;
    if (activeElement === props.getOuterFocus?.() || panel.current?.contains(activeElement)) return;
    panel.current?.focus({ preventScroll: true });
  });
  useLayoutEffect(() => takeFocus(), []);

  const handleKey = (event: KeyboardEvent) => {
    const { key, target, defaultPrevented } = event;
    isTabbing.current = key === 'Tab' && !defaultPrevented;
    setTimeout(() => {
      isTabbing.current = false;
    });
    // A dialog or menu that the content opened handles the key itself.
    const isInView = target instanceof Node && props.parentRef.current?.contains(target);
    const isMeant = isInView || target === document.body || target === props.getOuterFocus?.();
    if (key !== 'Escape' || defaultPrevented || !isMeant) return;
    props.onVisibleChange(false);
    // The month's list of a day, from which this may have been opened, stays open.
    event.preventDefault();
  };
  useEventListener('keydown', handleKey, { target: document });

  return (
    <Panel
      ref={panel}
      role="dialog"
      aria-label={props.label}
      tabIndex={-1}
      onClickCapture={({ nativeEvent }) => props.onClickInside?.(nativeEvent)}
      onBlur={({ currentTarget, target, relatedTarget }) => {
        const hasLeft = currentTarget.contains(target) && !currentTarget.contains(relatedTarget);
        if (hasLeft && isTabbing.current) props.onTabOut?.();
      }}
    >
      {props.children}
    </Panel>
  );
}

/** A popover beside the selected event, which closes on a click anywhere else or when Tab leaves it. */
export function CalendarPopover(props: CalendarPopoverProps) {
  const { visible, onVisibleChange } = props;
  // React also passes on clicks from the content's portals, such as its menus and dialogs.
  const clickInside = useRef<Event>(undefined);

  useEventListener('click', (click) => {
    if (!visible || !click.target) return;
    // The path still holds a button that its own click has removed.
    const isWithin = (selector: string) =>
      click.composedPath().some((node) => node instanceof Element && node.matches(selector));
    if (isWithin(dialogSelector)) return;
    onVisibleChange(isWithin(eventSelector) || click === clickInside.current);
  });

  const noteClickInside = (click: Event) => {
    clickInside.current = click;
  };
  return (
    visible && (
      <OpenPanel
        {...props}
        onClickInside={noteClickInside}
        onTabOut={() => onVisibleChange(false)}
      />
    )
  );
}

/** A popover that holds the user's input, and so is only closed by a click on its mask. */
export function CalendarPopoverFixed(props: CalendarPopoverProps) {
  if (!props.visible) return null;
  return (
    <>
      <Mask onClick={() => props.onVisibleChange(false)} />
      <OpenPanel {...props} />
    </>
  );
}
