import { Menu, type MenuItemProps } from 'antd';

export type CorVaneMenuItemProps = MenuItemProps;

/** A menu entry. Without children it shows its `title`. */
export function CorVaneMenuItem({ title, children = title, ...others }: CorVaneMenuItemProps) {
  // The native tooltip would only repeat the label, and would cover a tooltip inside the entry.
  return <Menu.Item {...others}>{children}</Menu.Item>;
}

export const CorVaneSubMenu = Menu.SubMenu;
export const CorVaneMenuItemGroup = Menu.ItemGroup;
export const CorVaneMenuDivider = Menu.Divider;
