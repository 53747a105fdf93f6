import { type MouseEvent, type ReactNode, useState } from 'react';
import { Menu, type MenuEntry, type Placement, Popover } from 'veldra-next';

/** The editor keeps the focus, and the trigger hears nothing of it. */
function absorbPress(event: MouseEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** A menu that opens by a click on the content. */
export function PopoverMenu({
  items,
  onSelect,
  getContainer,
  onVisibleChange,
  placement = 'bottomLeft',
  children,
}: {
  items: readonly MenuEntry[];
  /** Gets the keys from the first level down to the chosen entry. */
  onSelect?: (path: string[]) => void;
  getContainer?: () => HTMLElement | null | undefined;
  onVisibleChange?: (isVisible: boolean) => void;
  placement?: Placement;
  children: ReactNode;
}) {
  const [isVisible, setIsVisible] = useState(false);
  function changeVisibility(next: boolean) {
    setIsVisible(next);
    onVisibleChange?.(next);
  }
  function select(path: string[]) {
    onSelect?.(path);
    changeVisibility(false);
  }
  return (
    <Popover
      visible={isVisible}
      onVisibleChange={changeVisibility}
      placement={placement}
      getContainer={getContainer}
      content={
        <div role="presentation" onMouseDownCapture={absorbPress}>
          <Menu items={items} onSelect={select} />
        </div>
      }
    >
      {children}
    </Popover>
  );
}
