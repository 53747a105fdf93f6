import { createQueryStateRoute, type QueryState, TabConfig } from '#web/service/tabs/index.ts';

/** `enteredFrom` names the list of shared items from which the shown folder was opened. */
const fields = ['driveType', 'activeGroupOwner', 'folderId', 'tagId', 'enteredFrom'] as const;

export type DriveTabState = QueryState<(typeof fields)[number]>;

export const driveTabConfig = new TabConfig('drive', createQueryStateRoute(fields));
