import { type EitherResult, err, GlobalErrCode, ok } from 'corvane-err-utils';
import { MailNavType, ShortcutItemType } from 'corvane-interface';
import type { NavigationShortcut } from 'corvane-request-routes';
import { DefaultShortcuts, SystemSearchIds } from '../constants/index.ts';

/** Identifies a folder, tag, flag or built-in search. */
export interface NavItemIdentity {
  type: MailNavType;
  id: string;
}

export function isSameShortcut(a: NavigationShortcut, b: NavigationShortcut): boolean {
  return a.type === b.type && (a.type === ShortcutItemType.unread || a.objectId === b.objectId);
}

export function toShortcut({ type, id }: NavItemIdentity): EitherResult<NavigationShortcut> {
  if (type === MailNavType.Folder) return ok({ type: ShortcutItemType.folder, objectId: id });
  if (type !== MailNavType.SysSearch) return ok({ type: ShortcutItemType.tag, objectId: id });
  if (id === SystemSearchIds.unread) return ok({ type: ShortcutItemType.unread });
  return err({
    code: GlobalErrCode.MAIL_SHORTCUT_UNSUPPORTED_NAV_ITEM,
    reason: `${type} cannot be a favorite, id: ${id}`,
  });
}

/**
 * Makes sure that the default shortcuts are present and permanent. With `validateNavigationItems`,
 * also drops shortcuts to folders and tags that no longer exist.
 */
export function normalizeShortcuts({
  shortcuts,
  folders,
  tags,
  validateNavigationItems,
}: {
  shortcuts: readonly NavigationShortcut[];
  folders: readonly { id: string }[];
  tags: readonly { id: string }[];
  validateNavigationItems: boolean;
}): NavigationShortcut[] {
  function hasTarget({ type, objectId }: NavigationShortcut) {
    if (type === ShortcutItemType.folder) return folders.some(({ id }) => id === objectId);
    return type !== ShortcutItemType.tag || tags.some(({ id }) => id === objectId);
  }
  const repaired = shortcuts
    .map((stored) => DefaultShortcuts.find((preset) => isSameShortcut(preset, stored)) ?? stored)
    .filter((shortcut) => !validateNavigationItems || shortcut.always || hasTarget(shortcut));
  return [...DefaultShortcuts.filter((preset) => !repaired.includes(preset)), ...repaired];
}
