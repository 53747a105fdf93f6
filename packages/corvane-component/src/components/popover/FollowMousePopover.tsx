import {
  type MouseEvent,
  type ReactNode,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { createPortal } from 'react-dom';
import { styled } from 'styled-components';
import { useLifecycleTimeout } from '../../hooks/useLifecycleTimeout.ts';
import { placeAtMouse } from './placeAtMouse.ts';

const Offset = 4;
/** Long enough that a pointer on its way across a list opens nothing. */
const OpenDelay = 400;

const Panel = styled.div`
  position: fixed;
  z-index: 1070;
  max-width: min(360px, 100vw);
  padding: 8px 12px;
  border-radius: ${({ theme }) => theme.radiusPrimary};
  background: ${({ theme }) => theme.colorBackgroundElevated};
  box-shadow: ${({ theme }) => theme.boxShadowM};
  color: ${({ theme }) => theme.colorTextPrimary};
  font-size: ${({ theme }) => theme.fontSizeM};
  line-height: 20px;
  overflow-wrap: anywhere;
  pointer-events: none;
`;

export interface FollowMousePopoverProps {
  content: ReactNode;
  /** The element that the popover belongs to. */
  children: ReactNode;
}

/** Shows a card that follows the pointer along its child. */
export function FollowMousePopover({ content, children }: FollowMousePopoverProps) {
  const wrapper = useRef<HTMLDivElement>(null);
  const popover = useRef<HTMLDivElement>(null);
  const mouseX = useRef<number>(undefined);
  const frame = useRef<number>(undefined);
  const cancelOpening = useRef<() => void>(undefined);
  const setLifecycleTimeout = useLifecycleTimeout();
  const [isOpen, setIsOpen] = useState(false);

  // Written straight to the element: a rendering for every frame would cost too much in a list.
  const updatePosition = () => {
    frame.current = undefined;
    if (mouseX.current === undefined || !wrapper.current || !popover.current) return;
    const { width, height } = popover.current.getBoundingClientRect();
    const { left, top } = placeAtMouse({
      mouseX: mouseX.current,
      anchor: wrapper.current.getBoundingClientRect(),
      popover: {
        width: width || popover.current.offsetWidth,
        height: height || popover.current.offsetHeight,
      },
      viewport: { width: window.innerWidth, height: window.innerHeight },
      offset: Offset,
    });
    popover.current.style.left = `${left}px`;
    popover.current.style.top = `${top}px`;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: both change the size to be placed.
  useLayoutEffect(updatePosition, [isOpen, content]);
  useEffect(() => () => cancelAnimationFrame(frame.current ?? 0), []);

  const follow = ({ clientX }: MouseEvent) => {
    mouseX.current = clientX;
    if (popover.current) frame.current ??= requestAnimationFrame(updatePosition);
  };
  const close = () => {
    cancelOpening.current?.();
    cancelOpening.current = undefined;
    setIsOpen(false);
  };
  const open = (event: MouseEvent) => {
    follow(event);
    // React calls this twice for a pointer that was over the body itself, as when a menu above has closed.
    cancelOpening.current?.();
    cancelOpening.current = setLifecycleTimeout(() => setIsOpen(true), OpenDelay);
  };

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the card only repeats what its row says.
    <div
      ref={wrapper}
      onMouseEnter={open}
      onMouseMove={follow}
      onMouseLeave={close}
      onMouseDown={close}
    >
      {children}
      {isOpen &&
        createPortal(
          <Panel ref={popover} role="tooltip">
            {content}
          </Panel>,
          document.body,
        )}
    </div>
  );
}
