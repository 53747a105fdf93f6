import { DriveIcon } from 'corvane-component';
import { lazy } from 'react';
import { defineTab } from '#web/service/tabs/index.ts';
import { driveTabConfig } from './driveTabConfig.ts';

export * from './driveTabConfig.ts';

export const driveTabs = [
  defineTab({
    config: driveTabConfig,
    titleKey: 'shell.module.drive',
    Icon: DriveIcon,
    loadView: async () => (await import('./page/DriveModule.tsx')).DriveModule,
  }),
];

export * from './operations/useSaveAttachmentToDrive.ts';
export type { FolderStep } from './picker/FileListViewer.tsx';
export * from './picker/useNetDriveFileSelectModal.tsx';

/** Needs a Suspense boundary. */
export const GroupDrive = lazy(async () => ({
  default: (await import('./page/GroupDrive.tsx')).GroupDrive,
}));
export { useGroupList } from './groupDrives.ts';
