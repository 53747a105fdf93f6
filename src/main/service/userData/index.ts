export { findUserDataMigration } from './migration/relaunchArguments.ts';
export { openUserDataRoot } from './openUserDataRoot.ts';
export {
  createUserDataLocationStore,
  openUserDataLocation,
  parseUserDataLocation,
  type UserDataLocationStore,
} from './userDataLocation.ts';
export {
  getUserRootDataPath,
  initializeUserRootDataPath,
  resolveNormalModeUserDataStartup,
} from './userDataRoot.ts';
