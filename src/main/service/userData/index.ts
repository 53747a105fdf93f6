export { fixUserDataRoot } from './fixUserDataRoot.ts';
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
