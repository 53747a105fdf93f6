import type { DriveAddress } from 'corvane-core-sdk';
import { useState } from 'react';
import { useExclusiveInPlaceEditor } from '#web/components/index.ts';
import { useCoreSDK, useUserAgent } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';
import { maxNameLength, useShowFileError } from './useShowFileError.ts';

export function useRenameDriveFile(drive: DriveAddress) {
  const { t } = useTranslation();
  const { driveSDK } = useCoreSDK();
  const { message } = useUserAgent();
  const showError = useShowFileError();
  const [{ originName, isDir }, setFile] = useState({ originName: '', isDir: false });
  const { activeId, editorNode, startEdit } = useExclusiveInPlaceEditor({
    maxLength: maxNameLength,
    async onSubmit({ id: fileId, value: fileName }) {
      const result = await driveSDK.renameNetDriveFile({ ...drive, fileId, fileName, isDir });
      if (result.isErr()) showError(result.value, 'drive.file.rename.failed', [originName]);
      else void message.success(t('drive.file.rename.success'));
      return result;
    },
  });
  return {
    editorNode,
    activeRenameFileId: activeId,
    startRenameFile(file: { fileId: string; originName: string; isDir: boolean }) {
      setFile(file);
      const extensionStart = file.isDir ? -1 : file.originName.lastIndexOf('.');
      startEdit({
        id: file.fileId,
        defaultValue: file.originName,
        // Typing a new name keeps the extension, which says how the file opens.
        selectedLength: extensionStart > 0 ? extensionStart : undefined,
      });
    },
  };
}
