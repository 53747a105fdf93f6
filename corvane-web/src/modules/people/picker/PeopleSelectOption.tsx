/*
 * Draws the tree of people sources beside the people of the chosen source. `usePickerLists` turns
 * the props into list descriptors; a click hands a node's descriptor to `clickTreeNode`, and the
 * stored descriptor decides what `PickerListPeople` shows. `getNodeKey` ties the two columns
 * together, as its result both marks the selected node and keys the list column. A click on a
 * person goes straight to `onPeopleClick`, while the hover buttons add people in bulk through the
 * shared `select` object. The display config of a source decides whether it is drawn, greyed out
 * or usable.
 */
import {
  AddFavIcon,
  ContactsLOutlinedIcon,
  EmailGroupIcon,
  MeetingRoomIcon,
  MeLOutlinedIcon,
  RecentlyUsedLOutlinedIcon,
} from 'corvane-component';
import { type ReactNode, useState } from 'react';
import { type IconButtonGroupItem, ListLoading } from '#web/components/index.ts';
import { useFeatureSet } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { DepartmentNodes } from '../departments/DepartmentsTree.tsx';
import { RootDepartmentIdSymbol, toDeptIdString } from '../departments/departmentId.ts';
import { SelectOptionTree, SelectOptionTreeNode } from '../departments/SelectOptionTree.tsx';
import { useDepartmentData } from '../departments/useDepartmentApi.ts';
import { PeopleMailGroupListId, PeopleNavKey, sortContactFolderList } from '../peopleNavigation.ts';
import { PickerListPeople } from './PickerListPeople.tsx';
import {
  ColumnHeader,
  ColumnHint,
  ListColumn,
  pickerRowHeight,
  TreeColumn,
} from './pickerLayout.ts';
import { SharedFolderNodes } from './SharedFolderNodes.tsx';
import { toUserItem } from './selection.ts';
import { type AddButtonOptions, useAddButtons } from './useAddButtons.tsx';
import {
  getNodeKey,
  isShown,
  isUsable,
  type PickerList,
  usePickerLists,
} from './usePickerLists.ts';
import type { PickerSources, SourceDisplayConfig } from './usePickerSources.ts';
import { useSelectAll } from './useSelectAll.ts';

const { Directory, MailGroup, Contacts, SharedContacts } = PeopleNavKey;

/**
 * Translates the id of a mail group list into the type that is reported when the list is visited.
 * `clickTreeNode` indexes it with `list.id`, so a new list id needs an entry here too.
 */
const visitedMailGroupLists = {
  company: 'allmailgrouplist',
  join: 'joinedmailgrouplist',
  manage: 'managedmailgrouplist',
};

/**
 * Gives an empty object for the other display modes, so spreading it leaves a node's own props
 * alone. It has to be spread after those props for `disabled` to win.
 */
const greyedOut = ({ displayMode, tooltipText }: SourceDisplayConfig) =>
  displayMode === 'grayOut' ? { disabled: true, tooltipTitle: tooltipText } : {};

/**
 * `acceptsMailGroups` is left out because the component derives it from the mail group config; a
 * caller can't pass a value that contradicts the tree.
 */
interface PeopleSelectOptionProps
  extends PickerSources,
    Omit<AddButtonOptions, 'acceptsMailGroups'> {
  /**
   * Goes to `usePickerLists` with the other props. The root node shows the label that the hook
   * returns, not this prop directly.
   */
  directoryLabel?: string;
}

/** The picker's first two columns: the tree of sources, and the people of the chosen one. */
export function PeopleSelectOption(props: PeopleSelectOptionProps) {
  const { myDepartmentId, onPeopleClick } = props;
  const { directoryDisplayConfig: directory, mailGroupDisplayConfig: mailGroups } = props;
  const { personalContactDisplayConfig: contacts, meetingRoomDisplayConfig: rooms } = props;
  const { vipContactDisplayConfig: vips, recentRecipientDisplayConfig: recents } = props;
  const { t } = useTranslation();
  const { reportUserBehavior } = useFeatureSet();
  const select = useSelectAll();
  // The button builders share one `select`, so bulk adding from different nodes goes through the
  // same object. `acceptsMailGroups` follows the spread and so takes precedence over anything in
  // `props`.
  const { addAllButton, mailGroupButtons, addMembersButtons, departmentButtons } = useAddButtons(
    select,
    { ...props, acceptsMailGroups: isUsable(mailGroups) },
  );
  // The root department is only asked for when the directory is usable. The result serves twice:
  // for the hover buttons of the root node, and in `PickerListPeople` to replace the root symbol
  // with a real id.
  const root = useDepartmentData(isUsable(directory) ? RootDepartmentIdSymbol : undefined);
  const lists = usePickerLists(props);
  const { directoryLabel, myDepartmentList } = lists;
  // Stays undefined until the user clicks a node. The default is not copied into the state, so it
  // can still change while the sources load.
  const [chosenList, setChosenList] = useState<PickerList>();
  // A click wins over everything else, even while the user's department is loading. Without a
  // click nothing is current during that time, which keeps the list from opening on one default
  // and then jumping to another.
  const current = chosenList ?? (props.isMyDepartmentLoading ? undefined : lists.defaultList);

  // Selects first and reports afterwards. Only mail group lists and departments are reported; a
  // click on recent recipients, VIP contacts, a contact folder, a shared folder or rooms changes
  // the list and nothing else.
  function clickTreeNode(list: PickerList) {
    setChosenList(list);
    const report = (properties: object) =>
      reportUserBehavior?.({ activity: 'CONTACT_VISITED', properties });
    if (list.type === MailGroup) report({ type: visitedMailGroupLists[list.id] });
    if (list.type === Directory) {
      report({ type: 'department', name: list.name, deptId: toDeptIdString(list.id) });
    }
  }

  // Draws one clickable source, or nothing if its config hides it. The order of the spreads
  // matters: `node` may replace the title taken from the list, and the greyed-out props come last
  // so that nothing in `node` can enable the entry again. The key is passed twice because React
  // does not hand `key` on to the component.
  function renderLeaf(
    list: PickerList,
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

  function renderFolder(folder: PickerSources['contactFolderList'][number]) {
    const { folderIds, tooltipText } = props.unavaliableContactFoldersInfo;
    // A single folder is only greyed out, with its own tooltip, while contacts as a whole are
    // usable. Otherwise the config of the contacts applies to the folder as it does to its
    // siblings.
    const isUnavailable = isUsable(contacts) && folderIds.includes(folder.id);
    const list = lists.folderList(folder);
    // A folder named "No folder" with a total of 2 is titled "No folder(2)" and gets the button
    // that adds its people. With a total of 0 the title ends in "(0)" and there is no button; with
    // an undefined total both the count and the button are missing.
    return renderLeaf(list, isUnavailable ? { displayMode: 'grayOut', tooltipText } : contacts, {
      title: folder.total === undefined ? list.name : `${list.name}(${folder.total})`,
      hoverButtons:
        folder.total > 0
          ? [addAllButton(() => select.selectAllContactOfContactGroup(folder.id))]
          : [],
    });
  }

  // The key on the list column remounts it when another node is chosen, so no component state
  // carries over between sources. That column has three cases: the people of the current list, a
  // loading state while the user's department is awaited, or a hint when there is no list to open.
  // The directory root starts expanded if contacts are not shown, and the contacts branch if the
  // directory is not usable. `allMailGroupsEntryDisable` removes only the company list from the
  // mail group branch.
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
          {renderLeaf(lists.recentList, recents, {
            icon: <RecentlyUsedLOutlinedIcon size={16} />,
            hoverButtons: [addAllButton(select.selectAllRecentRecipient)],
          })}
          {renderLeaf(lists.vipList, vips, {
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
                .map((listId) => renderLeaf(lists.mailGroupList(listId), mailGroups))}
            </SelectOptionTreeNode>
          )}
          {renderLeaf(lists.roomList, rooms, { icon: <MeetingRoomIcon size={16} /> })}
        </SelectOptionTree>
      </TreeColumn>
      <ListColumn key={current && getNodeKey(current)} aria-label={current?.name}>
        <ColumnHeader>{current?.name}</ColumnHeader>
        {current && (
          <PickerListPeople
            list={current}
            root={root}
            onContactClick={(mailBox) => onPeopleClick(toUserItem(mailBox))}
          />
        )}
        {!current && props.isMyDepartmentLoading && <ListLoading rowHeight={pickerRowHeight} />}
        {!current && !props.isMyDepartmentLoading && (
          <ColumnHint>{directory.tooltipText ?? rooms.tooltipText}</ColumnHint>
        )}
      </ListColumn>
    </>
  );
}
