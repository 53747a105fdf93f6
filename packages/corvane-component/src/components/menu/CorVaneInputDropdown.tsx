import { Dropdown, type DropdownProps } from 'antd';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { describeMenuTrigger } from '../dropdown/describeMenuTrigger.ts';
import { useFocusAfterChoice } from '../dropdown/useFocusAfterChoice.ts';
import { CorVaneInputMenu } from './CorVaneInputMenu.tsx';
import { InputMenuPopup } from './InputMenuPopup.tsx';

export interface CorVaneInputDropdownProps extends Omit<DropdownProps, 'onOpenChange'> {
  onOpenChange?: (isOpen: boolean) => void;
}

const RightButton = 2;

/** A dropdown whose menu may hold input panels: it stays open while a user types in one. */
export function CorVaneInputDropdown({
  open,
  onOpenChange,
  menu,
  dropdownRender,
  popupRender = dropdownRender,
  destroyPopupOnHide,
  destroyOnHidden = destroyPopupOnHide,
  children,
  ...others
}: CorVaneInputDropdownProps) {
  const [isOpenByItself, setIsOpenByItself] = useState(false);
  const isOpen = open ?? isOpenByItself;
  const [openKeys, setOpenKeys] = useState<string[]>([]);
  const [activePanel, setActivePanel] = useState<Element>();
  const popup = useRef<HTMLDivElement>(null);
  const { rememberFocus, returnFocus, returnFocusFromMenu } = useFocusAfterChoice();

  const changeOpen = (next: boolean) => {
    if (next === isOpen) return;
    // First of all, because a popup that closes isn't rendered again and would leave its submenus
    // open.
    flushSync(() => setOpenKeys([]));
    // At once too: after a choice both the menu and the control library close the dropdown.
    flushSync(() => {
      setActivePanel(undefined);
      setIsOpenByItself(next);
      onOpenChange?.(next);
    });
  };
  const close = (isByEscape = false) => {
    // While the panel still has the focus.
    if (isByEscape) returnFocusFromMenu(activePanel);
    changeOpen(false);
  };
  const closeNow = useEffectEvent(close);

  useEffect(() => {
    if (!isOpen || !activePanel) return;
    const page = activePanel.ownerDocument;
    let closing: ReturnType<typeof setTimeout> | undefined;
    const isOutside = ({ target }: Event) =>
      !(
        target instanceof Node &&
        (popup.current?.contains(target) || activePanel.contains(target))
      );

    const handleClick = (event: MouseEvent) => {
      if (!isOutside(event)) return;
      // A click on the trigger toggles first; closing before that would open the menu again.
      clearTimeout(closing);
      closing = setTimeout(closeNow);
    };
    const handlePress = (event: MouseEvent) => {
      // Frames pass the press on, but keep a click on one of their links to themselves.
      const isOnFrame = event.button === 0 && event.target instanceof HTMLIFrameElement;
      if (isOutside(event) && (event.button === RightButton || isOnFrame)) closeNow();
    };
    const handleKey = (event: KeyboardEvent) => {
      const isComposing = event.isComposing || event.keyCode === 229;
      if (event.key === 'Escape' && !isComposing) closeNow(true);
    };
    page.addEventListener('click', handleClick, true);
    page.addEventListener('mousedown', handlePress, true);
    page.addEventListener('keydown', handleKey);
    return () => {
      clearTimeout(closing);
      page.removeEventListener('click', handleClick, true);
      page.removeEventListener('mousedown', handlePress, true);
      page.removeEventListener('keydown', handleKey);
    };
  }, [isOpen, activePanel]);

  const control = {
    openKeys,
    onOpenChange: (keys: string[]) => {
      if (activePanel) return undefined;
      setOpenKeys(keys);
      return keys;
    },
    close,
    activatePanel: setActivePanel,
  };
  const content = menu && (
    <CorVaneInputMenu
      {...menu}
      onClick={(info) => {
        menu.onClick?.(info);
        returnFocus(info);
      }}
    />
  );
  return (
    <Dropdown
      transitionName=""
      {...others}
      open={isOpen}
      onOpenChange={(next) => {
        if (next) rememberFocus();
        else if (activePanel) return;
        else returnFocusFromMenu(popup.current);
        changeOpen(next);
      }}
      destroyOnHidden={destroyOnHidden}
      popupRender={() => (
        <InputMenuPopup element={popup} control={control}>
          {popupRender ? popupRender(content) : content}
        </InputMenuPopup>
      )}
    >
      {menu ? describeMenuTrigger(children, isOpen) : children}
    </Dropdown>
  );
}
