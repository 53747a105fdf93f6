import { MoreIcon } from 'corvane-component';
import { cloneElement, type HTMLAttributes, type MouseEvent, type ReactElement, use } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { RowButton } from '../rows/rowParts.ts';
import { OpenNavItemMenuContext } from './NavItemContextMenuHost.tsx';
import { getPointBelow, type NavItemMenuProps } from './navItemMenuProps.ts';

/** Makes its child open the sidebar's shared menu for one item. */
export function CommonDropDownMenu({
  trigger,
  children,
  ...menuProps
}: NavItemMenuProps & {
  trigger: readonly ('click' | 'contextMenu')[];
  children: ReactElement<HTMLAttributes<HTMLElement>>;
}) {
  const openMenu = use(OpenNavItemMenuContext);
  function open(event: MouseEvent) {
    event.preventDefault();
    event.stopPropagation();
    // The menu returns the focus to its opener, and a row's button is gone by then.
    const { currentTarget: button } = event;
    const row = button.closest<HTMLElement>('[role="treeitem"]');
    if (button === document.activeElement) row?.focus({ preventScroll: true });
    openMenu(menuProps, { ...getPointBelow(button), button });
  }
  return cloneElement(children, {
    'aria-haspopup': 'menu',
    ...(trigger.includes('click') && { onClick: open }),
    ...(trigger.includes('contextMenu') && { onContextMenu: open }),
  });
}

/** A row's "more" button. The keyboard opens the same menu from the row itself. */
export function NavItemDropDownMenu(menuProps: NavItemMenuProps) {
  const { t } = useTranslation();
  return (
    <CommonDropDownMenu {...menuProps} trigger={['click']}>
      <RowButton tabIndex={-1} aria-label={t('misctext.action.more')}>
        <MoreIcon size={16} />
      </RowButton>
    </CommonDropDownMenu>
  );
}
