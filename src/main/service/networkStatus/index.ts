export {
  type AccountConnection,
  type ConnectionStatusManager,
  createConnectionStatusManager,
} from './connectionStatusManager.ts';
