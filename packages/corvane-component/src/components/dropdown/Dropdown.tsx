import { type DropdownProps, Dropdown as LibraryDropdown } from 'antd';
import type { RefAttributes } from 'react';
import { useFocusAfterChoice } from './useFocusAfterChoice.ts';

export type { DropdownProps };

/** The control library's dropdown, which loses no keyboard focus when an entry is chosen. */
export function Dropdown({
  menu,
  onOpenChange,
  ...others
}: DropdownProps & RefAttributes<HTMLElement>) {
  const { rememberFocus, returnFocus } = useFocusAfterChoice();
  return (
    <LibraryDropdown
      {...others}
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
        onOpenChange?.(isOpen, info);
      }}
    />
  );
}
