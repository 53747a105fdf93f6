import type { MenuProps } from 'antd';
import { useRef } from 'react';

type MenuInfo = Parameters<NonNullable<MenuProps['onClick']>>[0];

/** Restores the focus to where it was before a menu opened, once an entry is chosen. */
export function useFocusAfterChoice() {
  const opener = useRef<Element>(null);
  return {
    rememberFocus: () => {
      opener.current = document.activeElement;
    },
    returnFocus: ({ domEvent }: MenuInfo) => {
      // What the entry does may have moved the focus already.
      const { activeElement, body } = document;
      const isElsewhere =
        activeElement !== body && !activeElement?.closest('[role="menu"], [data-menu-list]');
      if (isElsewhere || !(opener.current instanceof HTMLElement)) return;
      // The same press of Enter would click the button that has the focus from now on.
      if (domEvent.type === 'keydown') domEvent.preventDefault();
      opener.current.focus();
    },
  };
}
