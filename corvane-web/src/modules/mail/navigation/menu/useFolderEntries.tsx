/*
 * Collects the menu entries that belong to folders, or undefined for other items. Some commands
 * come from hooks keyed by the folder id, others from the optional getters in the props, which
 * depend on the row. Whatever has no action drops out on the way through `commandEntry` and
 * `present`. Clearing and removing are wrapped in a question before they become entries.
 */
import { CorVaneMenuItem } from 'corvane-component';
import { RootLevelParentFolderId } from 'corvane-core-sdk';
import { SystemFolderIds } from 'corvane-core-sdk/constants';
import { MailNavType } from 'corvane-interface';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { composeMenuSections } from '#web/utils/index.ts';
import { useImportEmlAction } from '../../importEml/index.ts';
import { MailFolderSelect } from '../../shared/folderSelect/index.ts';
import { getNavTitle } from '../../shared/navTitle.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { useClearFolderAction, useRemoveFolderAction } from '../commands/folderCommands.ts';
import {
  commandEntry,
  type ItemEntries,
  pickerEntry,
  present,
  subMenuEntry,
} from './menuEntries.tsx';
import type { NavItemMenuProps } from './navItemMenuProps.ts';
import { useWithConfirmation } from './useWithConfirmation.ts';

/**
 * Each value also completes a translation key, such as `mail.nav.menu.sort.NameAsc`.
 */
const sortTypes = ['NameAsc', 'NameDesc', 'CreateTime'] as const;
/**
 * Clearing these folders asks with the purge text, clearing others with the move text.
 */
const purgedFolderIds: readonly string[] = [SystemFolderIds.deleted, SystemFolderIds.spam];

export function useFolderEntries(props: NavItemMenuProps): ItemEntries | undefined {
  const { navType, navId } = props;
  const { t } = useTranslation();
  const { navigationData } = useNavigation();
  const withConfirmation = useWithConfirmation();
  const importEml = useImportEmlAction(navId);
  const clear = useClearFolderAction(navId);
  const remove = useRemoveFolderAction(navId);
  // Has to stay below the hooks, because React needs the same hooks on each render. They therefore
  // also run with the ids of tags and searches.
  if (navType !== MailNavType.Folder) return undefined;

  const name = getNavTitle({ navType, navId }, navigationData, t);
  // A folder missing from the map also counts as nested, since undefined differs from the root id.
  const isNested = navigationData.foldersIdMap[navId]?.parentId !== RootLevelParentFolderId;
  const hasSubfolders = navigationData.folders.some(({ parentId }) => parentId === navId);
  // A missing getter leaves `moveTo` undefined, which skips the whole submenu below; sorting works
  // the same way.
  const { title: moveTitle = '', action: moveTo } =
    props.getMoveFolderToNewParentFolderAction?.() ?? {};
  const { title: sortTitle = '', action: sort } = props.getSortSubFolderAction?.() ?? {};

  // The top level is offered to nested folders alone. The picker disables the folder itself, and a
  // selection that isn't a string is ignored.
  const moveEntry =
    moveTo &&
    pickerEntry(
      'moveTo',
      moveTitle,
      composeMenuSections(
        present(
          isNested && (
            <CorVaneMenuItem
              key="topLevel"
              title={t('mail.nav.menu.move.folder.top')}
              onClick={() => void moveTo({ newParentFolderId: RootLevelParentFolderId })}
            />
          ),
        ),
        [
          <MailFolderSelect
            key="parent"
            disableCreateFolder
            showFolderIcon
            disabledFolderIds={[navId]}
            onSelect={(id) => typeof id === 'string' && void moveTo({ newParentFolderId: id })}
          />,
        ],
      ),
    );
  const sortEntry =
    sort &&
    subMenuEntry(
      'sort',
      sortTitle,
      sortTypes.map((sortType) => (
        <CorVaneMenuItem
          key={sortType}
          title={t(`mail.nav.menu.sort.${sortType}`)}
          onClick={() => void sort({ sortType })}
        />
      )),
    );

  // The wrapper leaves an absent action absent, so a folder that can't be cleared still gets no
  // entry.
  const confirmedClear = withConfirmation(clear, {
    title: t('mail.clear.folder.confirm', { name }),
    content: t(
      purgedFolderIds.includes(navId) ? 'mail.clear.folder.purge' : 'mail.clear.folder.move',
    ),
  });
  // A folder with subfolders is refused anyway, so there is nothing to confirm.
  const confirmedRemove = hasSubfolders
    ? remove
    : withConfirmation(remove, {
        title: t('mail.remove.folder.confirm', { name }),
        content: t('mail.clear.folder.move'),
      });

  // A favorite row passes no getters for subfolders, moving to a parent or sorting, so the same
  // folder has a shorter menu there. Import is withheld from the drafts folder.
  return {
    sections: [
      present(
        commandEntry('createSubFolder', props.getCreateSubFolderAction?.()),
        commandEntry('rename', props.getRenameAction?.()),
        moveEntry,
        sortEntry,
        navId !== SystemFolderIds.draft && commandEntry('importEml', importEml),
      ),
    ],
    destructive: present(
      commandEntry('clear', confirmedClear),
      commandEntry('remove', confirmedRemove, true),
    ),
    holders: importEml.contextHolder,
  };
}
