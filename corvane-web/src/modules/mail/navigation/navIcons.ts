import {
  DeleteLOutlinedIcon,
  FolderLOutlinedIcon,
  InboxLOutlinedIcon,
  SaveAsDraftLOutlinedIcon,
  SendLOutlinedIcon,
  WarningLOutlinedIcon,
} from 'corvane-component';
import { SystemFolderIds } from 'corvane-core-sdk/constants';

export type NavIcon = typeof FolderLOutlinedIcon;

const folderIcons = new Map<string, NavIcon>([
  [SystemFolderIds.inbox, InboxLOutlinedIcon],
  [SystemFolderIds.sentitems, SendLOutlinedIcon],
  [SystemFolderIds.draft, SaveAsDraftLOutlinedIcon],
  [SystemFolderIds.deleted, DeleteLOutlinedIcon],
  [SystemFolderIds.spam, WarningLOutlinedIcon],
]);

export const getMailFolderIcon = (id: string) => folderIcons.get(id) ?? FolderLOutlinedIcon;
