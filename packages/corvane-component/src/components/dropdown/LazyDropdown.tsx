import { type ReactElement, useState } from 'react';
import { LazyPopup } from '../popover/LazyPopup.tsx';
import { Dropdown, type DropdownProps } from './Dropdown.tsx';
import { describeMenuTrigger } from './describeMenuTrigger.ts';

interface LazyDropdownProps extends Omit<DropdownProps, 'trigger' | 'menu' | 'children'> {
  /** Not called before the first click. */
  menu?: () => DropdownProps['menu'];
  children: ReactElement;
}

/** A `Dropdown` that opens on a click, and mounts on the first one. */
export function LazyDropdown({ menu, open, onOpenChange, children, ...others }: LazyDropdownProps) {
  const [isOpenByItself, setIsOpenByItself] = useState(false);
  const isOpen = open ?? isOpenByItself;
  return (
    <LazyPopup
      opensOn="click"
      renderPopup={(anchor) => (
        <Dropdown
          {...others}
          menu={menu?.()}
          trigger={['click']}
          open={isOpen}
          onOpenChange={(next, info) => {
            setIsOpenByItself(next);
            onOpenChange?.(next, info);
          }}
        >
          {anchor}
        </Dropdown>
      )}
    >
      {describeMenuTrigger(children, isOpen)}
    </LazyPopup>
  );
}
