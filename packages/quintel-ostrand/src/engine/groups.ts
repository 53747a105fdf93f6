import { createFoldingPlugin } from './folding.ts';
import { GroupManager } from './GroupManager.ts';
import type { EngineController, Plugin } from './Plugin.ts';
import { UserDataManager } from './UserDataManager.ts';

/** What folding needs: the groups of blocks, and what each user has set for single ones. */
export interface Groups {
  readonly userData: UserDataManager;
  readonly groupManager: GroupManager;
  /** Runs behind all others. */
  readonly plugin: Plugin;
}

export type CreateGroups = (controller: EngineController) => Groups;

export const createGroups: CreateGroups = (controller) => {
  const userData = new UserDataManager(controller);
  const groupManager = new GroupManager(controller, userData);
  return { userData, groupManager, plugin: createFoldingPlugin({ userData, groupManager }) };
};
