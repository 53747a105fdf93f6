import type { MenuEntry, MenuGroup } from './createSettingMenus.ts';

export type ActiveMenu = { groupMenuId: string; menuId: string };

/** The pages of a group; a one-page group lends its title to its page. */
export function getPages({ children, nameI18Key }: MenuGroup): readonly MenuEntry[] {
  if (typeof children !== 'string') return children;
  return children ? [{ id: children, nameI18Key }] : [];
}

/** Drops the hidden entries, and the groups that are left without any. */
export function filterMenus(groups: readonly MenuGroup[], isShown: (menuId: string) => boolean) {
  return groups.flatMap((group): MenuGroup[] => {
    const pages = getPages(group).filter(({ id }) => isShown(id));
    if (pages.length === 0) return [];
    return [typeof group.children === 'string' ? group : { ...group, children: pages }];
  });
}

/** The requested entry, or the first one when the menu doesn't have it. */
export function resolveActiveMenu(
  groups: readonly MenuGroup[],
  menuId: string | undefined,
): ActiveMenu | undefined {
  const holder = groups.find((group) => getPages(group).some(({ id }) => id === menuId));
  if (holder && menuId) return { groupMenuId: holder.id, menuId };
  const [firstGroup] = groups;
  const firstPage = firstGroup && getPages(firstGroup)[0];
  return firstPage && { groupMenuId: firstGroup.id, menuId: firstPage.id };
}
