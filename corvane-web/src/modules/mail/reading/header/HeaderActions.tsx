import {
  CorVaneInputDropdown,
  CorVaneInputMenu,
  Dropdown,
  IconButton,
  type IconButtonProps,
  LazyTooltipText,
  SmallDownArrowLOutlinedIcon,
} from 'corvane-component';
import { type MouseEvent, type ReactNode, useRef, useState } from 'react';
import { styled } from 'styled-components';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { EventShield } from '../../shared/EventShield.tsx';
import type { DetailHeaderAction } from '../paneProps.ts';

export interface HeaderMenu {
  /** Called when the menu opens, so that nothing moves under the pointer when the mail changes. */
  items: () => ReactNode;
}

export interface HeaderActionItem {
  /** Keeps the button, and its focus, when its title changes. Defaults to the title. */
  key?: string;
  title: string;
  disabledTooltip?: string;
  icon: ReactNode;
  onClick?: () => unknown;
  /** For a button that folds the mail. */
  'aria-expanded'?: boolean;
  menu?: HeaderMenu;
  menuWithInput?: boolean;
  /** Related commands behind an arrow next to the button. Without a menu, only its place is kept. */
  dropdown?: { menu?: HeaderMenu };
}

const Bar = styled.div`
  position: relative;
  display: flex;
  flex: none;
  align-items: center;
  gap: 4px;
`;

const Group = styled.span`
  position: relative;
  display: inline-flex;
`;

const arrowWidth = 16;

const Button = styled(IconButton)`
  color: ${({ theme }) => theme.colorTextSecondary};

  &[aria-haspopup][aria-expanded='true'] {
    background: ${({ theme }) => theme.colorOverlayHover};
  }
`;

const getHeaderContainer = (anchor: HTMLElement) => anchor.closest('header') ?? document.body;

export function HeaderActionButton({
  disabledTooltip,
  ...button
}: IconButtonProps & { disabledTooltip?: string }) {
  const isMenuOpen = button['aria-haspopup'] && button['aria-expanded'];
  return (
    <LazyTooltipText
      style={{ display: 'inline-flex' }}
      placement="topRight"
      getPopupContainer={getHeaderContainer}
      renderTitle={() => !isMenuOpen && (disabledTooltip ?? button.title)}
    >
      <Button size={24} hasTooltip disabled={disabledTooltip !== undefined} {...button} />
    </LazyTooltipText>
  );
}

/** The dropdown exists only while it is open, which keeps opening a mail cheap. */
function MenuButton({
  menu,
  menuWithInput,
  ...button
}: IconButtonProps &
  Pick<HeaderActionItem, 'disabledTooltip' | 'menuWithInput'> & { menu: HeaderMenu }) {
  const [items, setItems] = useState<ReactNode>();
  const isOpen = items !== undefined;
  const trigger = useRef<HTMLButtonElement>(null);
  const Host = menuWithInput ? CorVaneInputDropdown : Dropdown;

  function close() {
    const focused = document.activeElement;
    if (focused === document.body || focused?.closest('.ant-dropdown, .ant-dropdown-menu')) {
      trigger.current?.focus({ preventScroll: true });
    }
    // The menu is still handling the event that chose an entry, and must not unmount under it.
    queueMicrotask(() => setItems(undefined));
  }

  return (
    <Group>
      <HeaderActionButton
        {...button}
        ref={trigger}
        aria-haspopup="menu"
        aria-expanded={isOpen}
        onClick={(event) => {
          event.preventDefault();
          event.stopPropagation();
          setItems(isOpen ? undefined : menu.items());
        }}
      />
      {isOpen && (
        <EventShield>
          <Host
            open
            autoFocus
            trigger={['click']}
            placement="bottomRight"
            align={{ overflow: { adjustX: true, adjustY: true, shiftY: true } }}
            onOpenChange={(next: boolean) => next || close()}
            popupRender={() => (
              <CorVaneInputMenu
                style={{ minWidth: 200, maxHeight: 'calc(100vh - 16px)', overflowY: 'auto' }}
                onClick={({ domEvent }) => {
                  // Otherwise the same Enter would click the button that gets the focus back.
                  if (domEvent.type === 'keydown') domEvent.preventDefault();
                  if (!menuWithInput) close();
                }}
              >
                {items}
              </CorVaneInputMenu>
            )}
          >
            <span style={{ position: 'absolute', inset: 0, cursor: 'pointer' }} />
          </Host>
        </EventShield>
      )}
    </Group>
  );
}

function HeaderAction({ item }: { item: HeaderActionItem }) {
  const { t } = useTranslation();
  const { title, icon, disabledTooltip, onClick, menu, menuWithInput, dropdown } = item;
  const look = { title, icon, disabledTooltip };
  if (menu) return <MenuButton {...look} menu={menu} menuWithInput={menuWithInput} />;

  function run(event: MouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    // By the second click of a double click, the button can have the opposite command.
    if (event.detail <= 1) onClick?.();
  }
  return (
    <Group>
      <HeaderActionButton {...look} aria-expanded={item['aria-expanded']} onClick={run} />
      {dropdown?.menu && (
        <MenuButton
          title={t('mail.flag.options')}
          icon={<SmallDownArrowLOutlinedIcon size={12} />}
          style={{ width: arrowWidth }}
          menu={dropdown.menu}
        />
      )}
      {dropdown && !dropdown.menu && <span style={{ width: arrowWidth }} />}
    </Group>
  );
}

export function HeaderActions({ items }: { items: readonly HeaderActionItem[] }) {
  return (
    <Bar>
      {items.map((item) => (
        <HeaderAction key={item.key ?? item.title} item={item} />
      ))}
    </Bar>
  );
}

export const toHeaderActions = (actions: readonly DetailHeaderAction[] = []): HeaderActionItem[] =>
  actions.map(({ title, Icon, action }) => ({ title, icon: <Icon size={16} />, onClick: action }));
