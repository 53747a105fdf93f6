import { useRef } from 'react';

/** A button with a tooltip of its own is wrapped, and the wrapper is the popover's anchor. */
const openerSelector = '.ant-popover-open:focus-visible, .ant-popover-open > button:focus-visible';

/** Moves the focus into a popover that was opened by keyboard, and back when it closes. */
export function useKeyboardEntry() {
  const panel = useRef<HTMLDivElement>(null);
  const opener = useRef<HTMLElement>(null);

  const followOpen = (isOpen: boolean) => {
    const focused = document.activeElement;
    if (isOpen) {
      const isOpener = focused?.matches(openerSelector);
      opener.current = isOpener && focused instanceof HTMLElement ? focused : null;
      if (isOpener) panel.current?.focus();
      return;
    }
    const isLost = focused === document.body || panel.current?.contains(focused);
    if (isLost) opener.current?.focus();
  };
  return { panel, followOpen };
}
