import { Dropdown, type DropdownProps } from 'antd';
import { useCallback, useEffect, useEffectEvent, useMemo, useRef, useState } from 'react';
import { CorVaneInputMenu } from './CorVaneInputMenu.tsx';
import { InputMenuContext } from './inputMenuContext.ts';

export type CorVaneInputDropdownProps = Omit<DropdownProps, 'onOpenChange'> & {
  onOpenChange?: (isOpen: boolean) => void;
};

/** A dropdown whose menu may hold input panels: it stays open while a person types in one. */
export function CorVaneInputDropdown({
  open,
  onOpenChange,
  menu,
  dropdownRender,
  popupRender = dropdownRender,
  destroyPopupOnHide,
  destroyOnHidden = destroyPopupOnHide,
  ...others
}: CorVaneInputDropdownProps) {
  const [isOpenByItself, setIsOpenByItself] = useState(false);
  const isOpen = open ?? isOpenByItself;
  const [openKeys, setOpenKeys] = useState<string[]>([]);
  const [panel, setPanel] = useState<Element>();
  const trigger = useRef<HTMLElement>(null);
  const popup = useRef<HTMLDivElement>(null);

  const changeOpen = useEffectEvent((next: boolean) => {
    setIsOpenByItself(next);
    setOpenKeys([]);
    setPanel(undefined);
    if (next !== isOpen) onOpenChange?.(next);
  });
