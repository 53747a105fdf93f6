import { type PreviewOption, PreviewOptionType } from 'corvane-component';
import type { DriveSDK, NetDriveFile, NetDriveType } from 'corvane-core-sdk';
import { getFileExtensionByName } from 'corvane-spec';
import type { TFunction } from 'i18next';
import {
  convertPreviewMetaToPreviewOption,
  resolvePreviewTitle,
  useFilePreview,
} from '#web/components/filePreview/index.ts';
import { useCoreSDK, useGlobalEnv } from '#web/hooks/index.ts';
import { useTranslation } from '#web/hooks/useTranslation.ts';

function useIsFileCanPreviewByFileName() {
  const extensions = useGlobalEnv('previewExt') ?? [];
  return (fileName: string) => {
    const extension = getFileExtensionByName(fileName)?.toLowerCase();
    return Boolean(extension) && extensions.some((known) => known.toLowerCase() === extension);
  };
}

async function convertNetDriveFileToPreviewOption(
  { driveSDK, t }: { driveSDK: DriveSDK; t: TFunction },
  driveType: NetDriveType,
  { owner, fileName, fileId }: NetDriveFile,
): Promise<PreviewOption> {
  const meta = await driveSDK.getNetDrivePreviewMeta({ driveType, owner, fileName, fileId });
  if (meta.isErr()) return { type: PreviewOptionType.Error };
  const unsupportedMessage = t('preview.prompt.unsupported');
  return convertPreviewMetaToPreviewOption(meta.value, fileName, { unsupportedMessage });
}

export function useDrivePreview(
  driveType: NetDriveType,
  fileList: readonly NetDriveFile[],
  download: (file: NetDriveFile) => unknown,
) {
  const { t } = useTranslation();
  const { driveSDK } = useCoreSDK();
  const canPreviewName = useIsFileCanPreviewByFileName();
  const { show, previewNode } = useFilePreview();
  const canPreview = ({ isDir, fileName }: NetDriveFile) => !isDir && canPreviewName(fileName);

  function preview({ fileId }: NetDriveFile) {
    const entries = fileList.filter(canPreview).map((file) => ({
      uniqueKey: file.fileId,
      title: resolvePreviewTitle(file.fileName),
      option: () => convertNetDriveFileToPreviewOption({ driveSDK, t }, driveType, file),
      onDownload: () => download(file),
    }));
    show({ entries, focusedKey: fileId });
  }

  return { canPreview, preview, previewNode };
}
