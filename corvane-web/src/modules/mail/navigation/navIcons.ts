import {
  CheckCircleLOutlinedIcon,
  DeleteLOutlinedIcon,
  FolderLOutlinedIcon,
  FollowLOutlinedIcon,
  InboxLOutlinedIcon,
  MailLOutlinedIcon,
  SaveAsDraftLOutlinedIcon,
  SendLOutlinedIcon,
  TagAIFilledIcon,
  TagsLOutlinedIcon,
  TaskLOutlinedIcon,
  WarningLOutlinedIcon,
} from 'corvane-component';
import {
  SystemFlagIds,
  SystemFolderIds,
  SystemSearchIds,
  SystemTagIds,
} from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';

export type NavIcon = typeof FolderLOutlinedIcon;

interface TagIconOptions {
  defaultTagIcon?: NavIcon;
  ai?: boolean;
}

const folderIcons = new Map<string, NavIcon>([
  [SystemFolderIds.inbox, InboxLOutlinedIcon],
  [SystemFolderIds.sentitems, SendLOutlinedIcon],
  [SystemFolderIds.draft, SaveAsDraftLOutlinedIcon],
  [SystemFolderIds.deleted, DeleteLOutlinedIcon],
  [SystemFolderIds.spam, WarningLOutlinedIcon],
]);

const flagIcons = new Map<string, NavIcon>([
  [SystemFlagIds.followUp, TaskLOutlinedIcon],
  [SystemFlagIds.complete, CheckCircleLOutlinedIcon],
  [SystemFlagIds.star, FollowLOutlinedIcon],
]);

export const getMailFolderIcon = (id: string) => folderIcons.get(id) ?? FolderLOutlinedIcon;

export const getMailFlagIcon = (id: string) => flagIcons.get(id);

export const getMailSearchIcon = (id: string) =>
  id === SystemSearchIds.unread ? MailLOutlinedIcon : undefined;

export function getMailTagIcon({
  tagId,
  defaultTagIcon = TagsLOutlinedIcon,
  ai,
}: TagIconOptions & { tagId: string }): NavIcon {
  if (ai) return TagAIFilledIcon;
  return tagId === SystemTagIds.important ? FollowLOutlinedIcon : defaultTagIcon;
}

export function getMailNavIcon({
  type,
  id,
  defaultTagIcon,
  ai,
}: TagIconOptions & { type: MailNavType; id: string }): NavIcon | undefined {
  switch (type) {
    case MailNavType.Folder:
      return getMailFolderIcon(id);
    case MailNavType.Tag:
      return getMailTagIcon({ tagId: id, defaultTagIcon, ai });
    case MailNavType.Flag:
      return getMailFlagIcon(id);
    case MailNavType.SysSearch:
      return getMailSearchIcon(id);
    default:
      return undefined;
  }
}

/** The newer layouts use the same pictures as "v1". */
export const getMailNavIconV2 = getMailNavIcon;
