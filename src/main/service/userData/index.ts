export { fixUserDataRoot } from './fixUserDataRoot.ts';
export { createUserDataLocationStore, parseUserDataLocation } from './userDataLocation.ts';
export {
  getUserRootDataPath,
  initializeUserRootDataPath,
  resolveNormalModeUserDataStartup,
} from './userDataRoot.ts';
