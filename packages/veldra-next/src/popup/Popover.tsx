/*
 * Wraps its children in a host without a box, and renders an AnchoredLayer beside it while the
 * popover is open. In click mode the host's handlers toggle the state directly. In hover mode
 * trigger and popup both report entering and leaving to one shared hover intent, which changes the
 * state through `onChange`. The browser can also close the layer by itself, which arrives as
 * `onClose` and goes through the same `change`.
 */
import {
  type ComponentProps,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useEffect,
  useId,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { useDefaultProp } from '../props/useDefaultProp.ts';
import { Text } from '../typography/Text.tsx';
import { AnchoredLayer } from './AnchoredLayer.tsx';
import { createHoverIntent } from './createHoverIntent.ts';
import type { Placement, PlacementOffset } from './placement.ts';

export interface PopoverProps extends Omit<ComponentProps<'div'>, 'content' | 'title'> {
  /** What opens the popover; a click unless given. */
  trigger?: 'click' | 'hover';
  title?: ReactNode;
  content?: ReactNode;
  placement?: Placement;
  placementOffset?: PlacementOffset;
  /** Whether the popover opens with an animation. */
  animation?: boolean;
  hasArrow?: boolean;
  /** Controls the popover; otherwise it opens and closes by itself. */
  visible?: boolean;
  onVisibleChange?: (visible: boolean) => void;
  /** Returns the element to mount in; otherwise the popover stands next to its trigger. */
  getContainer?: () => HTMLElement | null | undefined;
  /** The element that the popover belongs to. */
  children?: ReactNode;
}

/** Finds the trigger without asking it for a reference, and takes no part in the layout. */
const TriggerHost = styled.span`
  display: contents;
`;

const Titled = styled.div`
  padding: 12px 16px;

  h5 {
    margin-bottom: 4px;
  }
`;

type TriggerAttributes = Pick<ComponentProps<'button'>, 'aria-haspopup' | 'aria-expanded'>;

/** A popup beside the element that opens it. */
export function Popover({
  trigger = 'click',
  title,
  content,
  placement = 'bottom',
  placementOffset = [4, 0],
  animation = true,
  hasArrow = false,
  visible,
  onVisibleChange,
  getContainer,
  children,
  ...rest
}: PopoverProps) {
  const [isOpen = false, change] = useDefaultProp<boolean>(
    false,
    visible,
    onVisibleChange && ((next) => onVisibleChange(next === true)),
  );
  const host = useRef<HTMLSpanElement>(null);
  const anchor = useRef<HTMLDivElement>(null);
  // Whether the popover was open when the pointer went down; the click handler needs this because
  // `isOpen` may have changed by then.
  const wasOpenAtPress = useRef(false);
  const titleId = useId();
  // The host has no box to measure, so its first child element serves as the trigger. Children
  // that are only text leave no trigger, and the layer then doesn't open.
  const getTrigger = () => host.current?.firstElementChild as HTMLElement | null | undefined;

  // Created once through the state's initializer, so that its state outlives the renders.
  const [hoverIntent] = useState(() =>
    createHoverIntent({
      getTrigger,
      getPopup: () => anchor.current,
      onChange: change,
    }),
  );
  useEffect(() => () => hoverIntent.dispose(), [hoverIntent]);
  // Tells the hover intent of a closing by whatever way, including one that it didn't cause
  // itself.
  useEffect(() => {
    if (!isOpen) hoverIntent.popupClosed();
  }, [isOpen, hoverIntent]);

  const isHover = trigger === 'hover';
  const hostHandlers: ComponentProps<'span'> = isHover
    ? {
        onMouseOver: () => hoverIntent.enter('trigger'),
        onMouseOut: () => hoverIntent.leave('trigger'),
        // Focus counts only where the browser would show it, as after the Tab key, so a mouse
        // press on a button doesn't open the popover through its focus.
        onFocus: ({ target }) => target.matches(':focus-visible') && hoverIntent.enter('trigger'),
        onBlur: () => hoverIntent.leave('trigger'),
      }
    : {
        // A press on the trigger closes the popover before the click arrives.
        onPointerDown: () => {
          wasOpenAtPress.current = isOpen;
        },
        // A click by pointer has a `detail` of at least 1, one by keyboard has 0. With the popover
        // open, a press first closes it; the click then finds `isOpen` false but `wasOpenAtPress`
        // true, and asks for false instead of opening it again. By keyboard there is no press, so
        // `isOpen` decides.
        onClick: ({ detail }) => change(!(detail > 0 ? wasOpenAtPress.current : isOpen)),
      };
  const layerHandlers: ComponentProps<'div'> = isHover
    ? {
        onMouseEnter: () => hoverIntent.enter('popup'),
        onMouseLeave: () => hoverIntent.leave('popup'),
      }
    : {};

  // The caller's props come after the dialog attributes and can replace them, but the hover
  // handlers come last and win.
  const layer = isOpen && (
    <AnchoredLayer
      {...(title ? { role: 'dialog', 'aria-labelledby': titleId } : {})}
      {...rest}
      {...layerHandlers}
      anchorRef={anchor}
      getTrigger={getTrigger}
      placement={placement}
      placementOffset={placementOffset}
      animation={animation}
      hasArrow={hasArrow}
      isHint={isHover}
      onClose={() => change(false)}
      onAligned={isHover ? hoverIntent.popupPlaced : undefined}
    >
      {title ? (
        <Titled>
          <Text type="14M-H5" id={titleId}>
            {title}
          </Text>
          {content}
        </Titled>
      ) : (
        content
      )}
    </AnchoredLayer>
  );
  // Asked only while open. Without a container the layer is rendered in place.
  const container = layer && getContainer?.();
  return (
    <>
      <TriggerHost ref={host} {...hostHandlers}>
        {isValidElement(children) && !isHover
          ? cloneElement(children as ReactElement<TriggerAttributes>, {
              'aria-haspopup': title ? 'dialog' : 'true',
              'aria-expanded': isOpen,
            })
          : children}
      </TriggerHost>
      {container ? createPortal(layer, container) : layer}
    </>
  );
}
