import { useReactiveValue } from 'corvane-component';
import type { ReactiveModel } from 'corvane-utils';
import type { CSSProperties } from 'react';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { handlePickerKey, pickerWidth } from '../pickerParts.ts';
import { FolderIcon } from './FolderIcon.tsx';
import { AllFoldersRow, FolderMenu, FolderOptionTree } from './FolderOptionTree.tsx';
import { type FolderChoice, SelectAllFoldersOptionId } from './folderChoice.ts';
import { buildFolderOptions } from './folderOptions.ts';

type PstFolder = { id: string; name: string; parentId?: string };

type PstNavigationModel = Pick<
  ReactiveModel<unknown, { folders: readonly PstFolder[] }>,
  'value' | 'isComplete' | 'onUpdate' | 'onComplete'
>;

export interface PSTFolderSelectProps {
  pstMailSDK: { getNavigationRM: () => PstNavigationModel };
  onSelect: (choice: FolderChoice) => void;
  showFolderIcon?: boolean;
  style?: CSSProperties;
}

/** Picks a folder of an imported mailbox, or all of them. */
export function PSTFolderSelect({ style, ...tree }: PSTFolderSelectProps) {
  const { t } = useTranslation();
  return (
    <FolderMenu
      data-testid="pst-folder-select"
      aria-label={t('mail.folder.select')}
      style={{ width: pickerWidth, maxHeight: 380, ...style }}
      onKeyDown={handlePickerKey}
    >
      <AllFoldersRow onClick={() => tree.onSelect(SelectAllFoldersOptionId)} />
      <PSTMailboxTree {...tree} />
    </FolderMenu>
  );
}

function PSTMailboxTree({ pstMailSDK, onSelect, showFolderIcon }: PSTFolderSelectProps) {
  const { folders } = useReactiveValue(pstMailSDK.getNavigationRM()).value;
  const names = new Map(folders.map(({ id, name }) => [id, name]));
  const options = buildFolderOptions(
    folders.map(({ id, parentId = '' }) => ({
      id,
      parentId,
      isSystem: false,
      isPopAccount: false,
    })),
    (id) => names.get(id) ?? '',
    {},
  );
  // The ids of an imported mailbox say nothing about system folders.
  const icon = showFolderIcon && <FolderIcon folderId="" />;
  return <FolderOptionTree options={options} getDetails={() => ({ icon })} onSelect={onSelect} />;
}
