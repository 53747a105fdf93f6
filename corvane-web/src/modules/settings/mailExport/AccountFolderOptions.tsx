/*
 * Lists the current account's mail folders and brings the selected one into view. A chosen id is
 * paired with a display name before it goes to the caller. Scrolling is tried at once, and if the
 * selected row isn't there yet, an observer tries again whenever the tree changes.
 */
import { MailNavType } from 'corvane-interface';
import type { TFunction } from 'i18next';
import { useEffect, useRef } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import {
  getSysMailNavTitleI18nKey,
  MailFolderSelect,
  useNavigation,
} from '#web/modules/mail/index.ts';

/**
 * The distance in pixels to leave between the scroller's top edge and the selected row.
 */
const SELECTED_FOLDER_TOP = 48;

function getMailExportFolderDisplayName(folderId: string, name: string, t: TFunction): string {
  const systemKey = getSysMailNavTitleI18nKey({ navType: MailNavType.Folder, navId: folderId });
  return systemKey.isOk() ? t(systemKey.value) : name;
}

/**
 * Returns false when the row or the scrolling ancestor is missing, which tells the effect to keep
 * watching.
 */
function scrollToSelectedFolder(choice: HTMLElement): boolean {
  const row = choice.querySelector('[aria-current="true"]');
  const scroller = choice.closest('[data-source-scroll]');
  if (!row || !scroller) return false;
  const top = row.getBoundingClientRect().top - scroller.getBoundingClientRect().top;
  // Adds the row's distance from its target to the current offset: a row 300 pixels below the top
  // edge scrolls by 252 and ends up at 48, unless the content ends sooner.
  scroller.scrollTop += top - SELECTED_FOLDER_TOP;
  return true;
}

/** The current account's folders. An ancestor marked `data-source-scroll` does the scrolling. */
export function AccountFolderOptions({
  selectedFolderId,
  onSelect,
}: {
  selectedFolderId: string | undefined;
  onSelect: (folderId: string, folderName: string) => void;
}) {
  const { t } = useTranslation();
  const { foldersIdMap } = useNavigation().navigationData;
  const choiceRef = useRef<HTMLDivElement>(null);

  useEffect(() => {
    const choice = choiceRef.current;
    if (!choice || !selectedFolderId || scrollToSelectedFolder(choice)) return;
    // The tree loads lazily.
    const observer = new MutationObserver(() => {
      // Stops after the first success, so later changes in the tree don't pull the user's own
      // scrolling back.
      if (scrollToSelectedFolder(choice)) observer.disconnect();
    });
    // Attributes count as well, since a row already in the tree can become the current one without
    // any node being added.
    observer.observe(choice, { childList: true, subtree: true, attributes: true });
    return () => observer.disconnect();
  }, [selectedFolderId]);

  return (
    <div ref={choiceRef}>
      <MailFolderSelect
        enableSystemFolder
        enablePopFolder
        disableCreateFolder
        showFolderIcon
        selectedFolderId={selectedFolderId}
        style={{ width: '100%', maxHeight: 'none' }}
        onSelect={(id) => {
          if (typeof id !== 'string') return;
          // A system folder's translated title comes first, then the name from the map, and the
          // bare id if the map lacks the folder.
          onSelect(id, getMailExportFolderDisplayName(id, foldersIdMap[id]?.name ?? id, t));
        }}
      />
    </div>
  );
}
