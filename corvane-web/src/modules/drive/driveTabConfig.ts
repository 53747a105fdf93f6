import { createQueryStateRoute, TabConfig } from '#web/service/tabs/index.ts';

export const driveTabConfig = new TabConfig(
  'drive',
  createQueryStateRoute(['driveType', 'activeGroupOwner', 'folderId', 'tagId']),
);
