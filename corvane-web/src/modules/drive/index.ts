import { DriveIcon } from 'corvane-component';
import { defineTab, loadTabPlaceholder } from '#web/service/tabs/index.ts';
import { driveTabConfig } from './driveTabConfig.ts';

export * from './driveTabConfig.ts';

export const driveTabs = [
  defineTab({
    config: driveTabConfig,
    titleKey: 'shell.module.drive',
    Icon: DriveIcon,
    loadView: loadTabPlaceholder,
  }),
];

export * from './picker/useNetDriveFileSelectModal.tsx';
