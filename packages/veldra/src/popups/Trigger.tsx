/*
 * Wraps `RcTrigger` so that an overlay can stand at its child, at another element or at a point of
 * the page. `Trigger` turns the offsets into placements and gives `RcTrigger` an `Anchor` as its
 * child. `Anchor` passes the handlers it receives on to the real child, and returns through its
 * ref the element to align to.
 */
import RcTrigger, { type ActionType, type TriggerRef } from '@rc-component/trigger';
import {
  type CSSProperties,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  type Ref,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { createGlobalStyle } from 'styled-components';
import { mergeClassName, mergeProps, type Props } from 'veldra-next';
import { findElement } from './elements.ts';
import { getPlacements, type Placement } from './placements.ts';

export interface TriggerProps {
  children?: ReactNode;
  /**
   * With `contextMenu` the overlay stands at the pointer, unless a point or a `triggerNode` is
   * given.
   */
  action: readonly ActionType[];
  overlay: ReactNode;
  visible?: boolean;
  /**
   * With a given `visible` this only reports what the action asks for, and the owner has to change
   * `visible` itself.
   */
  onVisibleChange?: (visible: boolean) => void;
  placement?: Placement;
  getContainer?: () => HTMLElement;
  zIndex?: number;
  overlayClassName?: string;
  overlayStyle?: CSSProperties;
  offsetX?: number;
  offsetY?: number;
  /** Shows the overlay at this place of the page. */
  pageX?: number;
  /**
   * Counts only together with `pageX`.
   */
  pageY?: number;
  /** Takes the place of the children as what the overlay stands at. */
  triggerNode?: Element | null;
  title?: string;
  testid?: string;
  /**
   * An empty role leaves the attribute out.
   */
  role?: string;
  /** Keeps the closed overlay in the page, with its state. */
  delayDestroy?: boolean;
  /** Leaves the overlay's place to its style. */
  disableDomAlign?: boolean;
  /** Places the overlay again after each of its changes. */
  overlayAutoAlign?: boolean;
  /** In milliseconds. */
  overlayAutoAlignDelay?: number;
}

/**
 * `RcTrigger` builds its class names from `prefixCls`, so these must start with the same
 * `vl-popup`.
 */
const PopupStyle = createGlobalStyle`
  .vl-popup {
    position: absolute;
  }

  .vl-popup-hidden {
    display: none;
  }
`;

interface AnchorProps {
  ref?: Ref<unknown>;
  point?: { left: number; top: number };
  node?: Element | null;
  children?: ReactNode;
}

function setRef(ref: Ref<unknown> | undefined, value: unknown): void {
  if (typeof ref === 'function') ref(value);
  else if (ref) ref.current = value;
}

/** Renders the trigger, and tells the popup the element to stand at, which may be another. */
function Anchor({ ref, point, node, children, ...handlers }: AnchorProps & Props) {
  // State and not a ref, because the anchor has to be worked out again once the element is in the
  // page.
  const [pointElement, setPointElement] = useState<Element | null>(null);
  const [childHandle, setChildHandle] = useState<unknown>(null);
  // The point wins over the node, and the node over the child. The point's element exists only
  // after the first render, so until then one of the others stands in.
  const anchor = pointElement ?? node ?? findElement(childHandle);
  // `RcTrigger` gets the anchor as the ref's value, and gets it anew when the anchor changes.
  useImperativeHandle(ref, () => anchor, [anchor]);
  // Text or a list of children is rendered as it is, without handlers, and gives no element to
  // stand at.
  const child = isValidElement<Props>(children) ? children : undefined;
  const childRef = child?.props.ref as Ref<unknown> | undefined;
  // Stays the same between renders, as React would otherwise detach and attach the child each time
  // and set this state again. It also serves the child's own ref, which the clone below replaces.
  const setChild = useMemo(
    () => (handle: unknown) => {
      setChildHandle(handle);
      setRef(childRef, handle);
    },
    [childRef],
  );
  return (
    <>
      {child
        ? cloneElement(child, { ...mergeProps(child.props, handlers), ref: setChild })
        : children}
      {point &&
        createPortal(
          <span ref={setPointElement} style={{ position: 'absolute', ...point }} />,
          document.body,
        )}
    </>
  );
}

/** Shows an overlay at a trigger. A given `visible` alone decides whether it shows. */
export function Trigger({
  children,
  action,
  overlay,
  visible,
  onVisibleChange,
  placement = 'bottomLeft',
  getContainer,
  zIndex = 1050,
  overlayClassName = '',
  overlayStyle,
  offsetX = 0,
  offsetY = 0,
  pageX,
  pageY,
  triggerNode,
  title,
  testid,
  role,
  delayDestroy = false,
  disableDomAlign = false,
  overlayAutoAlign = false,
  overlayAutoAlignDelay = 0,
}: TriggerProps) {
  const popup = useRef<TriggerRef>(null);
  // Builds new placements only when an offset changes.
  const placements = useMemo(() => getPlacements(offsetX, offsetY), [offsetX, offsetY]);
  // Compares with undefined because 0 is a valid place: 0 and 40 make a point, while `pageX` alone
  // makes none.
  const point =
    pageX === undefined || pageY === undefined ? undefined : { left: pageX, top: pageY };

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new overlay may have another size.
  useEffect(() => {
    if (!overlayAutoAlign) return;
    // Each change restarts the wait. With a delay of 100, changes at 0 and 60 ms align the overlay
    // once, at 160 ms.
    const timer = setTimeout(() => popup.current?.forceAlign(), overlayAutoAlignDelay);
    return () => clearTimeout(timer);
  }, [overlay, overlayAutoAlign, overlayAutoAlignDelay]);

  // `overlayStyle` comes after the zero position of `disableDomAlign`, so its own `left` and `top`
  // win.
  return (
    <>
      <PopupStyle />
      <RcTrigger
        ref={popup}
        prefixCls="vl-popup"
        action={[...action]}
        alignPoint={action.includes('contextMenu') && !point && !triggerNode}
        popup={
          <div role={role || undefined} title={title} data-testid={testid}>
            {overlay}
          </div>
        }
        popupVisible={visible}
        onOpenChange={onVisibleChange}
        popupPlacement={placement}
        builtinPlacements={placements}
        getPopupContainer={getContainer}
        zIndex={zIndex}
        popupClassName={mergeClassName(overlayClassName)}
        popupStyle={{ ...(disableDomAlign && { left: 0, top: 0 }), ...overlayStyle }}
        autoDestroy={!delayDestroy}
      >
        {
          (
            <Anchor point={point} node={triggerNode}>
              {children}
            </Anchor>
          ) as ReactElement
        }
      </RcTrigger>
    </>
  );
}
