import {
  AddFavIcon,
  AddWithcircleLOutlinedIcon,
  ContactsLOutlinedIcon,
  CreateTeamSOutlinedIcon,
  EmailGroupIcon,
  MeetingRoomIcon,
  MeLOutlinedIcon,
  RecentlyUsedLOutlinedIcon,
} from 'corvane-component';
import { ContactsSystemFolderIds, type Department } from 'corvane-core-sdk';
import type { MailBox } from 'corvane-spec';
import { type ReactNode, useState } from 'react';
import { type IconButtonGroupItem, ListLoading } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DepartmentNodes, OrgContactRootKey } from '../departments/DepartmentsTree.tsx';
import {
  type DepartmentId,
  RootDepartmentIdSymbol,
  toDeptIdString,
} from '../departments/departmentId.ts';
import { SelectOptionTree, SelectOptionTreeNode } from '../departments/SelectOptionTree.tsx';
import { useDepartmentData } from '../departments/useDepartmentApi.ts';
import {
  DefaultListId,
  generateNavId,
  getContactFolderName,
  MailGroupListTranslationKeys,
  PeopleMailGroupListId,
  PeopleNavKey,
  sortContactFolderList,
} from '../peopleNavigation.ts';
import { PeopleList } from './PeopleList.tsx';
import {
  ColumnHeader,
  ColumnHint,
  ListColumn,
  pickerRowHeight,
  TreeColumn,
} from './pickerLayout.ts';
import { SharedFolderNodes } from './SharedFolderNodes.tsx';
import { type SelectItem, toUserItem } from './selection.ts';
import * as lists from './sourceLists.tsx';
import type { PickerSources, SourceDisplayConfig } from './usePickerSources.ts';
import { type ItemLookup, useSelectAll } from './useSelectAll.ts';

const OrgContactMyDepartmentKey = 'org-contact-my-department';

const {
  Directory,
  MailGroup,
  Contacts,
  SharedContacts,
  VipContacts,
  RecentRecipients,
  MeetingRoom,
} = PeopleNavKey;

type CurrentList = { name: string; nodeKey?: string } & (
  | { type: typeof Directory; id: DepartmentId }
  | { type: typeof MailGroup; id: PeopleMailGroupListId }
  | { type: Exclude<PeopleNavKey, typeof Directory | typeof MailGroup>; id: string }
);

const visitedMailGroupLists = {
  company: 'allmailgrouplist',
  join: 'joinedmailgrouplist',
  manage: 'managedmailgrouplist',
};

function getNodeKey(list: CurrentList): string {
  if (list.nodeKey) return list.nodeKey;
  if (list.type !== Directory) return generateNavId(list.type, list.id);
  return list.id === RootDepartmentIdSymbol ? OrgContactRootKey : list.id;
}

const isShown = ({ displayMode }: SourceDisplayConfig) => displayMode !== 'hide';
const isUsable = ({ displayMode }: SourceDisplayConfig) => displayMode === 'show';
const greyedOut = ({ displayMode, tooltipText }: SourceDisplayConfig) =>
  displayMode === 'grayOut' ? { disabled: true, tooltipTitle: tooltipText } : {};

interface PeopleSelectOptionProps extends PickerSources {
  directoryLabel?: string;
  enableSelectDepartment: boolean;
  onPeopleClick: (item: SelectItem) => void;
  /** Gets items that are still being fetched. */
  onPeopleLookup: (lookup: ItemLookup) => void;
}

/** The picker's first two columns: the tree of sources, and the people of the chosen one. */
export function PeopleSelectOption(props: PeopleSelectOptionProps) {
  const { myDepartmentId, onPeopleClick, onPeopleLookup } = props;
  const { directoryDisplayConfig: directory, mailGroupDisplayConfig: mailGroups } = props;
  const { personalContactDisplayConfig: contacts, meetingRoomDisplayConfig: rooms } = props;
  const { vipContactDisplayConfig: vips, recentRecipientDisplayConfig: recents } = props;
  const { t } = useTranslation();
  const { reportUserBehavior } = useFeatureSet();
  const select = useSelectAll();
  const root = useDepartmentData(isUsable(directory) ? RootDepartmentIdSymbol : undefined);
  const [chosenList, setChosenList] = useState<CurrentList>();

  function clickTreeNode(list: CurrentList) {
    setChosenList(list);
    const report = (properties: object) =>
      reportUserBehavior?.({ activity: 'CONTACT_VISITED', properties });
    if (list.type === MailGroup) report({ type: visitedMailGroupLists[list.id] });
    if (list.type === Directory) {
      report({ type: 'department', name: list.name, deptId: toDeptIdString(list.id) });
    }
  }

  const addAllButton = (lookUp: () => ItemLookup): IconButtonGroupItem => ({
    title: t('people.picker.addAll'),
    icon: <AddWithcircleLOutlinedIcon size={16} />,
    onClick: () => onPeopleLookup(lookUp()),
  });
  const mailGroupButtons = (mailBox: MailBox | undefined): IconButtonGroupItem[] => {
    if (!mailBox || !isUsable(mailGroups)) return [];
    const title = t('contact.label.add.department.mailgroup');
    const onClick = () => onPeopleClick(toUserItem(mailBox));
    return [{ title, icon: <EmailGroupIcon size={16} />, onClick }];
  };
  const addMembersButtons = (id: string, hasUsers: boolean) =>
    hasUsers ? [addAllButton(() => select.selectAllContactOfDepartment(id))] : [];

  function departmentButtons(department: Department): IconButtonGroupItem[] {
    const { id, name, groupEmail, hasUsers } = department;
    const addDepartment = {
      title: t('misctext.add.department'),
      icon: <CreateTeamSOutlinedIcon size={16} />,
      onClick: () => onPeopleLookup(select.selectDepartment(department)),
    };
    return [
      ...mailGroupButtons(groupEmail ? { addr: groupEmail, name } : undefined),
      ...(props.enableSelectDepartment ? [addDepartment] : []),
      ...addMembersButtons(id, hasUsers),
    ];
  }

  function renderLeaf(
    list: CurrentList,
    config: SourceDisplayConfig,
    node: { title?: string; icon?: ReactNode; hoverButtons?: IconButtonGroupItem[] } = {},
  ) {
    if (!isShown(config)) return null;
    const nodeKey = getNodeKey(list);
    return (
      <SelectOptionTreeNode
        key={nodeKey}
        nodeKey={nodeKey}
        title={list.name}
        onClick={() => clickTreeNode(list)}
        {...node}
        {...greyedOut(config)}
      />
    );
  }

  const directoryLabel = props.directoryLabel ?? t('contact.label.org.contact.people');
  const myDepartmentList: CurrentList | undefined = myDepartmentId
    ? {
        type: Directory,
        id: myDepartmentId,
        name: t('contact.label.my.department'),
        nodeKey: OrgContactMyDepartmentKey,
      }
    : undefined;
  const mailGroupList = (id: PeopleMailGroupListId): CurrentList => ({
    type: MailGroup,
    id,
    name: t(MailGroupListTranslationKeys[id]),
  });
  const folderList = (folder: { id: string; name: string }): CurrentList => ({
    type: Contacts,
    id: folder.id,
    name: getContactFolderName(folder, t),
  });
  const id = DefaultListId;
  const vipList = { type: VipContacts, id, name: t('people.contacts.navigation.starred') };
  const recentName = t('people.contacts.navigation.recent.recipients');
  const recentList = { type: RecentRecipients, id, name: recentName };
  const roomList = { type: MeetingRoom, id, name: t('people.meetingRooms') };

  const firstLists: [SourceDisplayConfig, CurrentList][] = [
    [
      directory,
      myDepartmentList ?? { type: Directory, id: RootDepartmentIdSymbol, name: directoryLabel },
    ],
    [contacts, folderList({ id: ContactsSystemFolderIds.AllMailContacts, name: '' })],
    [recents, recentList],
    [vips, vipList],
    [mailGroups, mailGroupList(PeopleMailGroupListId.Join)],
    [rooms, roomList],
  ];
  const defaultList = firstLists.find(([config]) => isUsable(config))?.[1];
  const current = chosenList ?? (props.isMyDepartmentLoading ? undefined : defaultList);

  function renderFolder(folder: PickerSources['contactFolderList'][number]) {
    const { folderIds, tooltipText } = props.unavaliableContactFoldersInfo;
    const isUnavailable = isUsable(contacts) && folderIds.includes(folder.id);
    const list = folderList(folder);
    return renderLeaf(list, isUnavailable ? { displayMode: 'grayOut', tooltipText } : contacts, {
      title: folder.total === undefined ? list.name : `${list.name}(${folder.total})`,
      hoverButtons:
        folder.total > 0
          ? [addAllButton(() => select.selectAllContactOfContactGroup(folder.id))]
          : [],
    });
  }

  function renderList(list: CurrentList) {
    const onContactClick = (mailBox: MailBox) => onPeopleClick(toUserItem(mailBox));
    const common = { onContactClick };
    switch (list.type) {
      case Directory: {
        const departmentId = list.id === RootDepartmentIdSymbol ? root.data?.id : list.id;
        if (departmentId) return <lists.OrgContactList departmentId={departmentId} {...common} />;
        return <PeopleList {...root} peopleList={[]} onPeopleClick={onContactClick} />;
      }
      case MailGroup:
        return <lists.MailGroupList listId={list.id} {...common} />;
      case Contacts:
        return <lists.GroupedContactList listId={list.id} {...common} />;
      case SharedContacts:
        return <lists.SharedContactList folderId={list.id} {...common} />;
      case VipContacts:
        return <lists.VipContactList {...common} />;
      case RecentRecipients:
        return <lists.RecentRecipientList {...common} />;
      case MeetingRoom:
        return <lists.MeetingRoomList {...common} />;
    }
  }

  return (
    <>
      <TreeColumn>
        <SelectOptionTree
          label={t('people.picker.sources')}
          selectedKey={current && getNodeKey(current)}
        >
          {myDepartmentList &&
            renderLeaf(myDepartmentList, directory, {
              icon: <MeLOutlinedIcon size={16} />,
              hoverButtons: [
                ...mailGroupButtons(props.myDepartmentMailGroupMailBox),
                ...addMembersButtons(myDepartmentId ?? '', props.isMyDepartmentHasAccount),
              ],
            })}
          {isShown(directory) && (
            <DepartmentNodes
              rootNodeName={directoryLabel}
              rootNodeDepartmentId={RootDepartmentIdSymbol}
              expandRootNodeDefault={!isShown(contacts)}
              rootNode={{
                hoverButtons: root.data && departmentButtons(root.data),
                ...greyedOut(directory),
              }}
              itemActionsRender={departmentButtons}
              onDepartmentSelect={(department) => clickTreeNode({ type: Directory, ...department })}
            />
          )}
          {renderLeaf(recentList, recents, {
            icon: <RecentlyUsedLOutlinedIcon size={16} />,
            hoverButtons: [addAllButton(select.selectAllRecentRecipient)],
          })}
          {renderLeaf(vipList, vips, {
            icon: <AddFavIcon size={16} />,
            hoverButtons: [addAllButton(select.selectAllVipContact)],
          })}
          {isShown(contacts) && (
            <SelectOptionTreeNode
              nodeKey={Contacts}
              title={t('people.myContacts')}
              icon={<ContactsLOutlinedIcon size={16} />}
              defaultExpanded={!isUsable(directory)}
            >
              {sortContactFolderList(props.contactFolderList).map(renderFolder)}
              {props.retryContactFolders && (
                <SelectOptionTreeNode
                  nodeKey="retry-contact-folders"
                  title={t('people.picker.foldersFailed')}
                  onClick={props.retryContactFolders}
                />
              )}
            </SelectOptionTreeNode>
          )}
          {isShown(props.sharedContactDisplayConfig) && (
            <SharedFolderNodes
              rootNode={greyedOut(props.sharedContactDisplayConfig)}
              onSharedContactFolderSelected={(folder) =>
                clickTreeNode({ type: SharedContacts, ...folder })
              }
              itemActionsRender={(folder) =>
                folder.hasUsers
                  ? [addAllButton(() => select.selectAllSharedContact(folder.id))]
                  : []
              }
            />
          )}
          {isShown(mailGroups) && (
            <SelectOptionTreeNode
              nodeKey={MailGroup}
              title={t('people.mailGroups')}
              icon={<EmailGroupIcon size={16} />}
            >
              {Object.values(PeopleMailGroupListId)
                .filter(
                  (listId) =>
                    listId !== PeopleMailGroupListId.Company || !props.allMailGroupsEntryDisable,
                )
                .map((listId) => renderLeaf(mailGroupList(listId), mailGroups))}
            </SelectOptionTreeNode>
          )}
          {renderLeaf(roomList, rooms, { icon: <MeetingRoomIcon size={16} /> })}
        </SelectOptionTree>
      </TreeColumn>
      <ListColumn key={current && getNodeKey(current)} aria-label={current?.name}>
        <ColumnHeader>{current?.name}</ColumnHeader>
        {current && renderList(current)}
        {!current && props.isMyDepartmentLoading && <ListLoading rowHeight={pickerRowHeight} />}
        {!current && !props.isMyDepartmentLoading && (
          <ColumnHint>{directory.tooltipText ?? rooms.tooltipText}</ColumnHint>
        )}
      </ListColumn>
    </>
  );
}
