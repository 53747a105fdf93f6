import { ContactsLOutlinedIcon, CorVaneMenuItem, CorVaneSubMenu } from 'corvane-component';
import type { ContactFolder } from 'corvane-core-sdk';
import { ContactsSystemFolderIds } from 'corvane-interface';
import type { ParseKeys } from 'i18next';
import { useCoreSDK, useFeatureSet, useIsOffline, useReloadWhenShown } from '#web/hooks/index.ts';
import { useStableCallback } from '#web/hooks/useStableCallback.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { useContactsFoldersInfo } from '../data/listHooks.ts';
import { SelectOptionTreeNode } from '../departments/SelectOptionTree.tsx';
import {
  generateNavId,
  getContactFolderName,
  PeopleNavKey,
  sortContactFolderList,
} from '../peopleNavigation.ts';
import { NavCategoryTitle, NavSubTitle, useRowMenu } from '../tab/navTitles.tsx';
import {
  ExportContactDetailId,
  ImportContactDetailId,
  type PageProps,
} from '../tab/peopleRoute.ts';
import { useContactFolderSharePanel } from './ContactFolderShareModal.tsx';
import {
  useAddSharedGroupModal,
  useBatchAddContacts,
  useRemoveContactFolder,
} from './folderCommands.tsx';
import { useCreateContactFolder, useRenameContactFolder } from './folderEditors.ts';

const { AllMailContacts } = ContactsSystemFolderIds;
const navType = PeopleNavKey.Contacts;
const ContactParentGroupKey = navType;

/** The branch of the personal contacts. Render `ctxHolder` outside the tree. */
export function useContactsNavTree({ route, navigate }: PageProps<PeopleNavKey>) {
  const { t } = useTranslation();
  const { enableShare } = useFeatureSet();
  const folders = useContactsFoldersInfo();
  const isOffline = useIsOffline();
  useReloadWhenShown(useCoreSDK().peopleSDK.getContactsFoldersRM(), () => !isOffline);
  const open = (listId: string, detailId?: string) => navigate({ navType, listId, detailId });

  const creation = useCreateContactFolder();
  const renaming = useRenameContactFolder();
  const sharing = useContactFolderSharePanel();
  const sharedGroups = useAddSharedGroupModal(open);
  const batchAdding = useBatchAddContacts();
  const removeFolder = useRemoveContactFolder();
  const { renderMenuButton, openContextMenu, contextMenuHolder } = useRowMenu();

  const item = (key: string, title: ParseKeys, onClick: () => unknown) => (
    <CorVaneMenuItem key={key} title={t(title)} onClick={() => onClick()} />
  );
  const onImportContactFromLocalClick = () => open(AllMailContacts, ImportContactDetailId);
  const onExportContactClick = () => open(AllMailContacts, ExportContactDetailId);
  const categoryItems = [
    item('addfolder', 'people.contacts.folder.add', () =>
      creation.startCreateContactFolder({ parentFolderKey: ContactParentGroupKey }),
    ),
    enableShare &&
      item(
        'add-shared-group',
        'people.contact.shared.group.add',
        sharedGroups.showAddSharedGroupModal,
      ),
    <CorVaneSubMenu key="import-contact" title={t('people.contact.import')}>
      {item('import-contact-from-contacts', 'people.contact.import.from.contacts', () =>
        batchAdding.handleBatchAddContactBtnClick(AllMailContacts),
      )}
      {item(
        'import-contact-from-local',
        'people.contact.import.from.local',
        onImportContactFromLocalClick,
      )}
    </CorVaneSubMenu>,
    item('export-contact', 'people.contact.export', onExportContactClick),
  ];

  const leaveFolder = useStableCallback((folderId: string) => {
    if (route.navType === navType && route.listId === folderId) open(AllMailContacts);
  });

  function renderFolder(folder: ContactFolder) {
    const { id: folderId, system, isShared } = folder;
    const title = getContactFolderName(folder, t);
    const items = [
      !system &&
        item('rename', 'misctext.rename', () =>
          renaming.startRenameContactFolder({ folderId, originName: folder.name }),
        ),
      folder.canShare &&
        !isShared &&
        item('share', 'people.contacts.folder.share', () => sharing.showSharePanel({ folderId })),
      !system &&
        item('remove', isShared ? 'misctext.remove' : 'misctext.delete', async () => {
          if (await removeFolder(folder)) leaveFolder(folderId);
        }),
    ].filter(Boolean);
    const hoverMenu = items.length > 0 && renderMenuButton(items);
    return (
      <SelectOptionTreeNode
        key={folderId}
        nodeKey={generateNavId(navType, folderId)}
        title={title}
        titleNode={
          renaming.activeRenameFolderId === folderId ? (
            renaming.editorNode
          ) : (
            <NavSubTitle text={title} tipsNum={folder.total} hoverMenu={hoverMenu} />
          )
        }
        onClick={() => open(folderId)}
        onContextMenu={(event) => items.length > 0 && openContextMenu(event, { items })}
      />
    );
  }

  const isCreating = creation.activeParentFolderKey === ContactParentGroupKey;
  const { length: folderCount } = folders.dataList;
  const title = t('people.myContacts');
  const menu = renderMenuButton(categoryItems, t('people.contacts.manage'));
  return {
    nodes: (
      <SelectOptionTreeNode
        defaultExpanded
        mustExpand={isCreating}
        isLoading={folders.isLoading && folderCount === 0}
        childCount={folderCount > 0 ? folderCount + Number(isCreating) : undefined}
        nodeKey={ContactParentGroupKey}
        title={title}
        titleNode={<NavCategoryTitle text={title} menu={menu} />}
        icon={<ContactsLOutlinedIcon size={16} />}
        onContextMenu={(event) => openContextMenu(event, { items: categoryItems })}
      >
        {isCreating && (
          <SelectOptionTreeNode
            nodeKey="new-folder"
            title={t('people.contacts.folder.add')}
            titleNode={creation.editorNode}
          />
        )}
        {sortContactFolderList(folders.dataList).map(renderFolder)}
        {folders.error && (
          <SelectOptionTreeNode
            nodeKey="retry"
            title={t('people.contacts.folders.retry')}
            onClick={folders.reload}
          />
        )}
      </SelectOptionTreeNode>
    ),
    ctxHolder: (
      <>
        {contextMenuHolder}
        {sharing.contextHolder}
        {sharedGroups.ctxHolder}
        {batchAdding.ctxHolder}
      </>
    ),
  };
}
