/*
 * Assembles the menu of one navigation item from commands on its mails, entries of its own kind,
 * favorite and move commands, and destructive entries at the end. The folder and tag hooks both
 * run on each render, and the one that fits the item supplies the entries. Items are built while
 * `point` is set, but the dialog holders render regardless, so a dialog outlives the menu that
 * started it.
 */
import { CorVaneInputMenuPanel, useInputMenu } from 'corvane-component';
import { ContextMenu } from 'corvane-component/components/menu/ContextMenu.tsx';
import { convertNavItemToQueryParams } from 'corvane-core-sdk';
import { MailItemType, MailNavType } from 'corvane-interface';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { composeMenuSections } from '#web/utils/index.ts';
import {
  useBatchAddTagAction,
  useMarkReadAction,
  useMarkUnreadAction,
} from '../../commands/markCommands.tsx';
import { MailTagSelectV2 } from '../../shared/tagSelect/index.ts';
import { useNavigation } from '../../shared/useNavigation.ts';
import { useFavoriteCommands } from '../favorites/useFavoriteCommands.ts';
import { isSameItem } from '../model/treeNode.ts';
import { commandEntry, pickerEntry, present } from './menuEntries.tsx';
import type { MenuPoint, NavItemMenuProps } from './navItemMenuProps.ts';
import { useFolderEntries } from './useFolderEntries.tsx';
import { useTagEntries } from './useTagEntries.tsx';

function TagPanel({ onSelect }: { onSelect: (tagId: string) => void }) {
  const menu = useInputMenu();
  return (
    <CorVaneInputMenuPanel>
      <MailTagSelectV2
        elevated={false}
        onSelect={(tagId: string) => {
          // Without a menu handle the choice still goes through, and nothing is closed.
          onSelect(tagId);
          menu?.close();
        }}
      />
    </CorVaneInputMenuPanel>
  );
}

/** The commands of one folder, tag, flag or search. Without `point`, only their dialogs show. */
export function NavItemMenu(props: NavItemMenuProps & { point?: MenuPoint; onClose: () => void }) {
  const { navType, navId, point, onClose } = props;
  const { t } = useTranslation();
  const item = { type: navType, id: navId };
  const { favoriteItems } = useNavigation().navigationData;
  const { onToggleFavorite } = useFavoriteCommands();
  const folderEntries = useFolderEntries(props);
  const tagEntries = useTagEntries(props);
  // Each hook returns undefined for a foreign type, so at most one supplies entries. For a flag or
  // a search `own` stays undefined.
  const own = folderEntries ?? tagEntries;

  // No ids are listed: the query derived from the item tells which mails are meant. The trait
  // carries a folder id for folders alone.
  const allMail = {
    target: { type: MailItemType.mail, ids: [], queryParams: convertNavItemToQueryParams(item) },
    trait: { folderId: navType === MailNavType.Folder ? navId : undefined },
  };
  const markRead = useMarkReadAction(allMail);
  const markUnread = useMarkUnreadAction(allMail);
  const addTag = useBatchAddTagAction(allMail.target);

  function renderItems() {
    const favorite = favoriteItems.find((one) => isSameItem(one, item));
    // A permanent favorite gets no action, so `commandEntry` returns undefined and `present` drops
    // the toggle.
    const toggleFavorite = {
      title: t(favorite ? 'mail.navigate.remove.favorite.v2' : 'mail.navigate.add.favorite.v2'),
      action: favorite?.isAlwaysFavorite ? undefined : () => onToggleFavorite(item),
    };
    const allMailEntries = composeMenuSections(present(commandEntry('markUnread', markUnread)), [
      <TagPanel key="tags" onSelect={(id) => void addTag.action?.({ addTagIdList: [id] })} />,
    ]);
    // The order here is the order on screen. Entries of another kind fall back to empty lists, and
    // the move getters are asked anew on each render of the open menu.
    return composeMenuSections(
      present(
        commandEntry('markRead', { ...markRead, title: t('mail.nav.menu.mark.all.read') }),
        pickerEntry('allMail', t('mail.nav.menu.mark.all'), allMailEntries),
      ),
      ...(own?.sections ?? []),
      present(
        commandEntry('favorite', toggleFavorite),
        commandEntry('moveUp', props.getMoveUpAction?.()),
        commandEntry('moveDown', props.getMoveDownAction?.()),
      ),
      own?.destructive ?? [],
    );
  }

  // Reopening the same item elsewhere, say from "120 80" to "40 200", changes the inner key and
  // gives a fresh `ContextMenu`, while this component and its dialogs stay mounted.
  return (
    <>
      {point && (
        <ContextMenu
          key={`${point.x} ${point.y}`}
          {...point}
          withInput
          ownerDocument={document}
          items={renderItems()}
          onClose={onClose}
        />
      )}
      {own?.holders}
      {markRead.contextHolder}
      {markUnread.contextHolder}
      {addTag.contextHolder}
    </>
  );
}
