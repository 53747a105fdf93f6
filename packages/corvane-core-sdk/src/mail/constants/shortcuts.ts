import type { NavigationShortcut } from 'corvane-request-routes';
import { SystemFlagIds, SystemFolderIds, SystemTagIds } from './systemIds.ts';

/** The favourites that every account has and that cannot be removed. */
export const DefaultShortcuts: readonly NavigationShortcut[] = [
  { type: 'folder', objectId: SystemFolderIds.inbox, always: true },
  { type: 'tag', objectId: SystemFlagIds.followUp, always: true },
  { type: 'tag', objectId: SystemFlagIds.complete, always: true },
  { type: 'tag', objectId: SystemTagIds.important, always: true },
  { type: 'unread', always: true },
];
