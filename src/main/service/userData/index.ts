export { fixUserDataRoot } from './fixUserDataRoot.ts';
export { findUserDataMigration } from './migration/relaunchArguments.ts';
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
