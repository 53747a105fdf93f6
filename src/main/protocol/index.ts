export { registerCorvaneDesktopProtocol } from './applicationScheme.ts';
export * from './notificationUris.ts';
export * from './registerCustomProtocol.ts';
export {
  createIsolatedRendererSession,
  type ResourceSource,
  registerCorvaneDesktopResProtocol,
} from './resourceScheme.ts';
export { createProtocolRouter } from './router.ts';
