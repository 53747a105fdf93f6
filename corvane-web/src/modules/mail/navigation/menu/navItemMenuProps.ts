import type { FolderSortType, NavItemIdentity } from 'corvane-core-sdk';
import type { MailNavType } from 'corvane-interface';
import type { MenuAction } from '../../commands/menuAction.ts';

/** The getters are the commands that depend on which of an item's rows the menu belongs to. */
export interface NavItemMenuProps {
  navType: MailNavType;
  navId: string;
  onMenuVisibleChange: (target: NavItemIdentity, open: boolean) => void;
  getRenameAction?: () => MenuAction;
  getMoveUpAction?: () => MenuAction;
  getMoveDownAction?: () => MenuAction;
  getCreateSubFolderAction?: () => MenuAction;
  getMoveFolderToNewParentFolderAction?: () => MenuAction<{ newParentFolderId: string }>;
  getSortSubFolderAction?: () => MenuAction<{ sortType: FolderSortType }>;
}

export interface MenuPoint {
  x: number;
  y: number;
  /** The button that opens and closes the menu. */
  button?: Element;
}

export function getPointBelow(element: Element, inset = 0): MenuPoint {
  const { left, bottom } = element.getBoundingClientRect();
  return { x: left + inset, y: bottom + 2 };
}
