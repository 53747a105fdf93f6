import { type DropdownProps, Dropdown as LibraryDropdown } from 'antd';
import { type RefAttributes, useState } from 'react';
import { describeMenuTrigger } from './describeMenuTrigger.ts';
import { menuDefaults } from './menuDefaults.tsx';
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
  align,
  children,
  ...others
}: DropdownProps & RefAttributes<HTMLElement>) {
  const { rememberFocus, returnFocus, returnFocusFromMenu } = useFocusAfterChoice();
  const [isOpenByItself, setIsOpenByItself] = useState(false);
  return (
    <LibraryDropdown
      transitionName=""
      {...others}
      trigger={trigger}
      autoFocus={autoFocus}
      // Where a low window has no room below or above the button, the menu covers it.
      align={{ overflow: { adjustX: true, adjustY: true, shiftY: true }, ...align }}
      menu={
        menu && {
          ...menuDefaults,
          ...menu,
          onClick: (info) => {
            menu.onClick?.(info);
            const staysOpen = menu.selectable && menu.multiple;
            if (!staysOpen) returnFocus(info);
          },
        }
      }
      onOpenChange={(isOpen, info) => {
        setIsOpenByItself(isOpen);
        if (isOpen) rememberFocus();
        // The library tries this itself, but its listener is removed before the key reaches it.
        else if (info.source === 'trigger') returnFocusFromMenu();
        onOpenChange?.(isOpen, info);
      }}
    >
      {menu ? describeMenuTrigger(children, others.open ?? isOpenByItself) : children}
    </LibraryDropdown>
  );
}
