/*
 * Describes the nodes of the picker's tree as `PickerList` values and picks the one to open first.
 * The display configs from the picker's sources decide which source is usable; names come from
 * translations. `getNodeKey` then maps a list to the string that identifies its node in the tree.
 */
import { ContactsSystemFolderIds } from 'corvane-core-sdk';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { OrgContactRootKey } from '../departments/DepartmentsTree.tsx';
import { type DepartmentId, RootDepartmentIdSymbol } from '../departments/departmentId.ts';
import {
  DefaultListId,
  generateNavId,
  getContactFolderName,
  MailGroupListTranslationKeys,
  PeopleMailGroupListId,
  PeopleNavKey,
} from '../peopleNavigation.ts';
import type { PickerSources, SourceDisplayConfig } from './usePickerSources.ts';

const { Directory, MailGroup, Contacts, VipContacts, RecentRecipients, MeetingRoom } = PeopleNavKey;

const OrgContactMyDepartmentKey = 'org-contact-my-department';

/** A node of the picker's tree whose people show in the second column. */
export type PickerList = { name: string; nodeKey?: string } & (
  | { type: typeof Directory; id: DepartmentId }
  | { type: typeof MailGroup; id: PeopleMailGroupListId }
  | { type: Exclude<PeopleNavKey, typeof Directory | typeof MailGroup>; id: string }
);

/**
 * An explicit `nodeKey` wins, because the user's own department has the same id as its node inside
 * the directory tree, and the two need different keys. Other directory lists use the department id
 * itself, and the remaining types a key built from type and id.
 */
export function getNodeKey(list: PickerList): string {
  if (list.nodeKey) return list.nodeKey;
  if (list.type !== Directory) return generateNavId(list.type, list.id);
  // The root's id is a symbol and cannot serve as a string key, so a constant stands in for it.
  return list.id === RootDepartmentIdSymbol ? OrgContactRootKey : list.id;
}

/**
 * A greyed-out source counts as shown but not as usable, so it can appear in the tree without
 * becoming the default list.
 */
export const isShown = ({ displayMode }: SourceDisplayConfig) => displayMode !== 'hide';
export const isUsable = ({ displayMode }: SourceDisplayConfig) => displayMode === 'show';

/** The lists that the picker has by itself, and which of them it starts with. */
export function usePickerLists(sources: PickerSources & { directoryLabel?: string }) {
  const { myDepartmentId } = sources;
  const { t } = useTranslation();
  const directoryLabel = sources.directoryLabel ?? t('contact.label.org.contact.people');

  const mailGroupList = (id: PeopleMailGroupListId): PickerList => ({
    type: MailGroup,
    id,
    name: t(MailGroupListTranslationKeys[id]),
  });
  const folderList = (folder: { id: string; name: string }): PickerList => ({
    type: Contacts,
    id: folder.id,
    name: getContactFolderName(folder, t),
  });
  // Stays undefined until the department id is known, and also when the user has none.
  const myDepartmentList: PickerList | undefined = myDepartmentId
    ? {
        type: Directory,
        id: myDepartmentId,
        name: t('contact.label.my.department'),
        nodeKey: OrgContactMyDepartmentKey,
      }
    : undefined;
  const id = DefaultListId;
  const recentName = t('people.contacts.navigation.recent.recipients');
  const recentList: PickerList = { type: RecentRecipients, id, name: recentName };
  const vipList: PickerList = {
    type: VipContacts,
    id,
    name: t('people.contacts.navigation.starred'),
  };
  const roomList: PickerList = { type: MeetingRoom, id, name: t('people.meetingRooms') };

  // The order is the priority for the starting list. With the directory greyed out and personal
  // contacts shown, the search passes over the first pair and returns the folder of all mail
  // contacts. If no source is usable, `defaultList` is undefined.
  const firstLists: [SourceDisplayConfig, PickerList][] = [
    [
      sources.directoryDisplayConfig,
      myDepartmentList ?? { type: Directory, id: RootDepartmentIdSymbol, name: directoryLabel },
    ],
    [
      sources.personalContactDisplayConfig,
      folderList({ id: ContactsSystemFolderIds.AllMailContacts, name: '' }),
    ],
    [sources.recentRecipientDisplayConfig, recentList],
    [sources.vipContactDisplayConfig, vipList],
    [sources.mailGroupDisplayConfig, mailGroupList(PeopleMailGroupListId.Join)],
    [sources.meetingRoomDisplayConfig, roomList],
  ];
  return {
    directoryLabel,
    mailGroupList,
    folderList,
    myDepartmentList,
    recentList,
    vipList,
    roomList,
    defaultList: firstLists.find(([config]) => isUsable(config))?.[1],
  };
}
