/*
 * Shows the same title, header, content and footer through one of two components, picked on each
 * render. `Popover` wraps the children, whereas `Drawer` is rendered before them. `visible` and
 * `getContainer` aren't read here but travel in `rest`, and either way a close is reported by
 * `onClose`.
 */
import type { ComponentProps, ReactNode } from 'react';
import { Drawer } from '../drawer/Drawer.tsx';
import { Popover } from '../popup/Popover.tsx';
import type { Placement } from '../popup/placement.ts';

export interface PopProps extends Omit<ComponentProps<'div'>, 'content' | 'title'> {
  visible?: boolean;
  getContainer?: () => HTMLElement | null | undefined;
  title?: { text?: ReactNode };
  placement?: Placement;
  content?: ReactNode;
  header?: ReactNode;
  footer?: ReactNode;
  onClose?: () => void;
  /** The element that the popup belongs to. */
  children?: ReactNode;
}

/** An iPad's browser names itself a Mac's, which has no touch screen. */
const isIPad = () =>
  /iPad/.test(navigator.userAgent) ||
  (/Macintosh/.test(navigator.userAgent) && navigator.maxTouchPoints > 1);

/** A popover on an iPad, and a drawer elsewhere. */
export function Pop({
  title,
  placement = 'bottom',
  content,
  header,
  footer,
  onClose,
  children,
  ...rest
}: PopProps) {
  // A user agent with "Macintosh" and 5 touch points takes this branch; with 0 it gets the drawer.
  if (isIPad()) {
    return (
      <Popover
        animation
        hasArrow
        title={title?.text}
        placement={placement}
        placementOffset={[8, 0]}
        onVisibleChange={(visible) => !visible && onClose?.()}
        {...rest}
        content={
          <>
            {header}
            {content}
            {footer}
          </>
        }
      >
        {children}
      </Popover>
    );
  }
  // `rest` comes first here, so the named properties win. `placement` has no use, because the
  // drawer's panel is fixed to the bottom.
  return (
    <>
      <Drawer
        {...(rest as ComponentProps<typeof Drawer>)}
        title={title}
        content={content}
        header={header}
        footer={footer}
        onClose={onClose}
      />
      {children}
    </>
  );
}
