import { useState } from 'react';
import { useExclusiveInPlaceEditor } from '#web/components/index.ts';
import { useCoreSDK } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { maxNameLength, useShowFileError } from './useShowFileError.ts';

export function useCreateNetDriveFolder({ owner }: { owner: string }) {
  const { t } = useTranslation();
  const { driveSDK } = useCoreSDK();
  const showError = useShowFileError();
  // All drives call their root by the same id.
  const [editedOwner, setEditedOwner] = useState(owner);
  const { activeId, editorNode, startEdit } = useExclusiveInPlaceEditor({
    maxLength: maxNameLength,
    async onSubmit({ id: parentId, value: folderName }) {
      const result = await driveSDK.createNetDriveFolder({ owner, parentId, folderName });
      if (result.isErr()) showError(result.value, 'drive.create.folder.failed', [folderName]);
      return result;
    },
  });
  return {
    /** The editor, if it was started in that folder of the shown drive. */
    getEditorIn: (folderId: string) =>
      activeId === folderId && editedOwner === owner ? editorNode : undefined,
    startCreateNetDriveFolder({ parentFolderId }: { parentFolderId: string }) {
      setEditedOwner(owner);
      startEdit({ id: parentFolderId, defaultValue: t('misctext.newFolder') });
    },
  };
}
