import {
  CopyLOutlinedIcon,
  DeleteLOutlinedIcon,
  DownloadIcon,
  EditLOutlinedIcon,
  FolderLOutlinedIcon,
  ForwardIcon,
  InformationThereLOutlinedIcon,
  LinkLOutlinedIcon,
  VisibilityOutlinedIcon,
} from 'corvane-component';
import type { DriveAddress, NetDriveFile } from 'corvane-core-sdk';
import type { ParseKeys } from 'i18next';
import type { ComponentType } from 'react';
import { useNetDriveFolderInfoModal } from '../operations/FolderInfoModal.tsx';
import { useShareNetDriveFileModal } from '../operations/ShareFileModal.tsx';
import { useBatchOperations } from '../operations/useBatchOperations.ts';
import { useDownloadDriveFile } from '../operations/useDownloadDriveFile.ts';
import { useDrivePreview } from '../operations/useDrivePreview.ts';
import { useRenameDriveFile } from '../operations/useRenameDriveFile.ts';
import type { FolderStep } from '../picker/FileListViewer.tsx';

/** In the order of the menu and the toolbar. */
const looks = {
  preview: ['misctext.preview', VisibilityOutlinedIcon],
  download: ['misctext.download', DownloadIcon],
  forward: ['drive.forward', ForwardIcon],
  share: ['drive.share', LinkLOutlinedIcon],
  rename: ['misctext.rename', EditLOutlinedIcon],
  copy: ['drive.copy', CopyLOutlinedIcon],
  move: ['drive.move', FolderLOutlinedIcon],
  info: ['drive.folder.info', InformationThereLOutlinedIcon],
  delete: ['misctext.delete', DeleteLOutlinedIcon],
} as const satisfies Record<string, [ParseKeys, unknown]>;

export interface DriveAction {
  key: string;
  titleKey: ParseKeys;
  Icon: ComponentType<{ size?: number }>;
  run: () => unknown;
}

export interface DriveActionOptions extends DriveAddress {
  fileList: readonly NetDriveFile[];
  enableShare?: boolean;
  disableMove?: boolean;
  /** The top of what others share with the user. */
  isSharedIn?: boolean;
  onSubFolderClick: (folder: FolderStep) => void;
}

/** What can be done with the list's items. Render `holders` once. */
export function useDriveActions(options: DriveActionOptions, onBatchEnd: () => void) {
  const { owner, driveType, fileList, enableShare, disableMove, isSharedIn } = options;
  const batch = useBatchOperations({ owner, driveType }, onBatchEnd);
  const download = useDownloadDriveFile(driveType);
  const { canPreview, preview, previewNode } = useDrivePreview(driveType, fileList, download);
  const rename = useRenameDriveFile({ owner, driveType });
  const sharing = useShareNetDriveFileModal();
  const folderInfo = useNetDriveFolderInfoModal();

  /** What others share with the user is read-only. */
  const isOwn = (file: NetDriveFile) => file.owner.toLowerCase() === owner.toLowerCase();

  function getSingleRuns(file: NetDriveFile) {
    const { fileId, fileName, isDir, parentId } = file;
    const isReadOnly = !isOwn(file);
    return {
      preview: canPreview(file) && (() => preview(file)),
      download: () => download(file),
      share:
        enableShare && (() => sharing.showShareFileModal({ owner, fileId, fileName, parentId })),
      rename:
        !isReadOnly && (() => rename.startRenameFile({ fileId, originName: fileName, isDir })),
      info:
        isDir && (() => folderInfo.showFolderInfoModal({ owner, folderId: fileId, isReadOnly })),
    };
  }

  function getActions(files: readonly NetDriveFile[]): DriveAction[] {
    const [first] = files;
    if (!first) return [];
    const runs: Partial<Record<string, false | (() => unknown)>> = {
      ...(files.length === 1 && getSingleRuns(first)),
      forward: batch.canForward(files) && (() => batch.forward(files)),
      copy: () => batch.transfer('copy', files),
      move: !disableMove && files.every(isOwn) && (() => batch.transfer('move', files)),
      delete:
        (isSharedIn || files.every(isOwn)) &&
        (() => batch.remove(files, isSharedIn ? 'leave' : 'delete')),
    };
    return Object.entries(looks).flatMap(([key, [titleKey, Icon]]) => {
      const run = runs[key];
      if (!run) return [];
      const isLeaving = key === 'delete' && isSharedIn;
      return { key, titleKey: isLeaving ? 'misctext.remove' : titleKey, Icon, run };
    });
  }

  function open(file: NetDriveFile) {
    if (file.isDir) options.onSubFolderClick({ id: file.fileId, name: file.fileName });
    else if (canPreview(file)) preview(file);
    else void download(file);
  }

  const holders = (
    <>
      {batch.ctxHolder}
      {sharing.modalPlaceholder}
      {folderInfo.modalPlaceholder}
      {previewNode}
    </>
  );
  return { getActions, open, rename, holders };
}
