import type { MenuProps } from 'antd';
import { useRef } from 'react';

type MenuInfo = Parameters<NonNullable<MenuProps['onClick']>>[0];

const isInMenu = (element: Element | null) =>
  Boolean(element?.closest('[role="menu"], [data-menu-list]'));

/** Restores the focus to where it was before a menu opened, once it closes. */
export function useFocusAfterChoice() {
  const opener = useRef<Element>(null);
  return {
    rememberFocus: () => {
      opener.current = document.activeElement;
    },
    /** For a chosen entry. */
    returnFocus: ({ domEvent }: MenuInfo) => {
      // The same press of Enter would click the button, or break the line, that has the focus from now on.
      if (domEvent.type === 'keydown') domEvent.preventDefault();
      // What the entry does may have moved the focus already.
      const { activeElement, body } = document;
      const isElsewhere = activeElement !== body && !isInMenu(activeElement);
      if (isElsewhere || !(opener.current instanceof HTMLElement)) return;
      opener.current.focus();
    },
    /** For a menu that closes without a choice. A popup that isn't a menu must be given. */
    returnFocusFromMenu: (popup?: Element | null) => {
      const { activeElement } = document;
      const isInside = isInMenu(activeElement) || popup?.contains(activeElement);
      if (isInside && opener.current instanceof HTMLElement) opener.current.focus();
    },
  };
}
