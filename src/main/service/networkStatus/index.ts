export {
  type AccountConnection,
  type ConnectionStatusManager,
  createConnectionStatusManager,
} from './connectionStatusManager.ts';
export { createFailWhenOffline, type FailWhenOffline } from './createFailWhenOffline.ts';
