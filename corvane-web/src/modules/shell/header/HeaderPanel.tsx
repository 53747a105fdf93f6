import { LazyPopup } from 'corvane-component';
import { type KeyboardEvent, type ReactElement, type ReactNode, useRef, useState } from 'react';
import { Popover } from '#web/components/index.ts';

/** A panel below a header entrance. It takes the focus until it closes. */
export function HeaderPanel({
  label,
  content,
  children,
}: {
  label: string;
  content: ReactNode;
  children: ReactElement;
}) {
  const [isOpen, setIsOpen] = useState(false);
  const panel = useRef<HTMLDivElement>(null);
  const opener = useRef<Element>(null);

  function onOpenChange(willOpen: boolean) {
    const focused = document.activeElement;
    if (willOpen) opener.current = focused;
    // A second click on the entrance has given it the focus, and the next space would open the panel again.
    else if (panel.current?.contains(focused) || focused?.closest('.ant-popover-open')) {
      if (opener.current instanceof HTMLElement) opener.current.focus();
    }
    setIsOpen(willOpen);
  }

  function onKeyDown({ key, target }: KeyboardEvent) {
    // Events of a menu that the panel has opened arrive through its portal.
    if (key !== 'Escape' || !(target instanceof Node && panel.current?.contains(target))) return;
    onOpenChange(false);
  }

  const renderPanel = (anchor: ReactElement) => (
    <Popover
      destroyOnHidden
      arrow={false}
      trigger="click"
      placement="bottomRight"
      open={isOpen}
      onOpenChange={onOpenChange}
      afterOpenChange={(open) => {
        if (open && document.activeElement === opener.current) panel.current?.focus();
      }}
      content={
        <div
          ref={panel}
          role="dialog"
          aria-label={label}
          tabIndex={-1}
          style={{ outline: 'none' }}
          onKeyDown={onKeyDown}
        >
          {content}
        </div>
      }
    >
      {anchor}
    </Popover>
  );
  return (
    <LazyPopup opensOn="click" renderPopup={renderPanel}>
      {children}
    </LazyPopup>
  );
}
