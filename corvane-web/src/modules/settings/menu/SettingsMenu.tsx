/*
 * Draws the two navigation lists of the settings: the groups, and the pages of the active group.
 * Both build their rows from the same item, which marks the current one with `aria-current`, takes
 * its colours from that attribute and leaves just that row in the tab order. Clicks report a page
 * id through `onSelect`. The selection isn't stored here; it comes back through `active`.
 */
import { focusRingCss, resetNativeButtonCss } from 'corvane-component';
import type { KeyboardEvent, ReactNode, Ref } from 'react';
import { styled } from 'styled-components';
import { useFirstFocus } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import type { MenuEntry, MenuGroup } from './createSettingMenus.ts';
import { type ActiveMenu, getPages } from './menuTree.ts';

/** Without the room for three columns, the pages of a group are listed above the open one. */
export const narrowSettings = '@media (max-width: 820px)';

const List = styled.nav`
  display: flex;
  flex: none;
  flex-direction: column;
  gap: 2px;
  box-sizing: border-box;
  height: 100%;
  padding: 16px 8px;
  overflow-y: auto;
`;

/**
 * In a narrow window the column becomes a wrapping row above the page, so the dividing border
 * moves from the right edge to the bottom.
 */
const EntryList = styled(List)`
  width: max-content;
  min-width: 200px;
  max-width: clamp(200px, 26vw, 260px);
  border-right: 1px solid ${({ theme }) => theme.colorBorderFourth};

  ${narrowSettings} {
    flex-flow: row wrap;
    width: auto;
    max-width: none;
    height: auto;
    max-height: 40%;
    padding: 8px 4px;
    border-right: 0;
    border-bottom: 1px solid ${({ theme }) => theme.colorBorderFourth};
  }
`;

/**
 * The two `aria-current` rules weigh the same in CSS, so their order counts: the one for 'page'
 * must come last to override the background of the general one.
 */
const Item = styled.button.attrs({ type: 'button' })`
  ${resetNativeButtonCss}
  ${focusRingCss}
  display: flex;
  flex: none;
  align-items: center;
  gap: 8px;
  min-height: 32px;
  padding: 5px 12px;
  border-radius: ${({ theme }) => theme.radiusSecondary};
  color: ${({ theme }) => theme.colorTextPrimary};
  line-height: 22px;
  text-align: start;

  > :last-child {
    min-width: 0;
    overflow-wrap: anywhere;
    text-wrap: balance;
  }

  &:hover {
    background: ${({ theme }) => theme.colorOverlayHover};
  }

  &[aria-current] {
    background: ${({ theme }) => theme.colorBackgroundCheckedDefault};
    font-weight: 500;
  }

  &[aria-current='page'] {
    background: ${({ theme }) => theme.colorBackgroundTagActivePrimary};
    color: ${({ theme }) => theme.colorTagActivePrimary};
  }
`;

/** Each list is one tab stop; the arrow keys move within it. */
function moveFocus(event: KeyboardEvent<HTMLElement>) {
  const { previousElementSibling, nextElementSibling, parentElement } = event.currentTarget;
  const targets: Record<string, Element | null | undefined> = {
    ArrowUp: previousElementSibling,
    ArrowLeft: previousElementSibling,
    ArrowDown: nextElementSibling,
    ArrowRight: nextElementSibling,
    Home: parentElement?.firstElementChild,
    End: parentElement?.lastElementChild,
  };
  // Other keys find no target, and neither does an arrow at the end of the list: on the first item
  // ArrowUp gives null. Focus therefore doesn't wrap, and the key keeps its normal effect.
  const target = targets[event.key];
  if (!(target instanceof HTMLElement)) return;
  // Keeps the arrow, Home and End keys from scrolling the list as well.
  event.preventDefault();
  target.focus();
}

function MenuItem(props: {
  ref?: Ref<HTMLButtonElement>;
  entry: MenuEntry;
  icon?: ReactNode;
  /**
   * 'true' marks the active group and 'page' the open page; false removes the attribute and takes
   * the item out of the tab order.
   */
  current: 'page' | 'true' | false;
  onClick: () => void;
}) {
  const { t } = useTranslation();
  return (
    <Item
      ref={props.ref}
      aria-current={props.current || undefined}
      tabIndex={props.current ? 0 : -1}
      onClick={props.onClick}
      onKeyDown={moveFocus}
    >
      {props.icon}
      <span>{t(props.entry.nameI18Key)}</span>
    </Item>
  );
}

type MenuProps = {
  groups: readonly MenuGroup[];
  active: ActiveMenu | undefined;
  onSelect: (menuId: string) => void;
};

export function GroupMenu({ groups, active, onSelect }: MenuProps) {
  const { t } = useTranslation();
  // Screen readers say where the user is. They would be silent about the tab's panel.
  const current = useFirstFocus<HTMLButtonElement>();
  return (
    <List aria-label={t('setting.menu.groups')}>
      {groups.map((group) => {
        const isActive = group.id === active?.groupMenuId;
        // A group opens at its first page. Clicking the active group does nothing, so the user
        // stays on the page that is open.
        const [firstPage] = getPages(group);
        return (
          <MenuItem
            key={group.id}
            ref={isActive ? current : undefined}
            entry={group}
            icon={<group.icon size={18} />}
            current={isActive && 'true'}
            onClick={() => !isActive && firstPage && onSelect(firstPage.id)}
          />
        );
      })}
    </List>
  );
}

export function EntryMenu({ groups, active, onSelect }: MenuProps) {
  const { t } = useTranslation();
  // Undefined when no menu is active or the group isn't in the list. A one-page group has a string
  // here, and a second list with a single entry would add nothing.
  const entries = groups.find(({ id }) => id === active?.groupMenuId)?.children;
  if (!entries || typeof entries === 'string') return null;
  return (
    <EntryList aria-label={t('setting.menu.pages')}>
      {entries.map((entry) => (
        <MenuItem
          key={entry.id}
          entry={entry}
          current={entry.id === active?.menuId && 'page'}
          onClick={() => onSelect(entry.id)}
        />
      ))}
    </EntryList>
  );
}
