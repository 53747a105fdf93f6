export * from './calculateDateRange.ts';
export * from './createDesktopRequestClient.ts';
export type { FolderEditSteps } from './folderRoutes.ts';
export type { MailFolderNotification } from './mailFolderNotification.ts';
export type { SendingHooks } from './mailSendingRoutes.ts';
export type { NavigationShortcutSource } from './navigationShortcuts.ts';
export type { ApiTraceRecord } from './observeRequestClient.ts';
export * from './requestClientFragment.ts';
