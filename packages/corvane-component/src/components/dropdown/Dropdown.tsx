import { type DropdownProps, Dropdown as LibraryDropdown } from 'antd';
import type { RefAttributes } from 'react';
import { useFocusAfterChoice } from './useFocusAfterChoice.ts';

export type { DropdownProps };

/**
 * The control library's dropdown. A menu that opens on a click gets the focus, and returns it when
 * it closes.
 */
export function Dropdown({
  menu,
  trigger,
  autoFocus = trigger?.includes('click'),
  onOpenChange,
  ...others
}: DropdownProps & RefAttributes<HTMLElement>) {
  const { rememberFocus, returnFocus, returnFocusFromMenu } = useFocusAfterChoice();
  return (
    <LibraryDropdown
      {...others}
      trigger={trigger}
      autoFocus={autoFocus}
      menu={
        menu && {
          ...menu,
          onClick: (info) => {
            menu.onClick?.(info);
            const staysOpen = menu.selectable && menu.multiple;
            if (!staysOpen) returnFocus(info);
          },
        }
      }
      onOpenChange={(isOpen, info) => {
        if (isOpen) rememberFocus();
        // The library tries this itself, but its listener is removed before the key reaches it.
        else if (info.source === 'trigger') returnFocusFromMenu();
        onOpenChange?.(isOpen, info);
      }}
    />
  );
}
