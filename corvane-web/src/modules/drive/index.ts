import { DriveIcon } from 'corvane-component';
import { lazy } from 'react';
import { defineTab } from '#web/service/tabs/index.ts';
import { driveTabConfig } from './driveTabConfig.ts';
import { transferStationTabConfig } from './transferStationTabConfig.ts';

export * from './driveTabConfig.ts';
export { openStandaloneFileTransferStationTab } from './transferStationTabConfig.ts';

export const driveTabs = [
  defineTab({
    config: driveTabConfig,
    titleKey: 'shell.module.drive',
    Icon: DriveIcon,
    loadView: async () => (await import('./page/DriveModule.tsx')).DriveModule,
  }),
  defineTab({
    config: transferStationTabConfig,
    titleKey: 'drive.transfer.station',
    Icon: DriveIcon,
    loadView: async () => (await import('./page/DriveModule.tsx')).TransferStationTab,
  }),
];

export type { FolderStep } from './picker/FileListViewer.tsx';
export * from './picker/useNetDriveFileSelectModal.tsx';

/** Needs a Suspense boundary. */
export const GroupDrive = lazy(async () => ({
  default: (await import('./page/GroupDrive.tsx')).GroupDrive,
}));
export { useGroupList } from './groupDrives.ts';
