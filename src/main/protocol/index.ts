export {
  registerCorvaneDesktopInnerProtocol,
  registerCorvaneDesktopProtocol,
} from './applicationScheme.ts';
export * from './notificationUris.ts';
export {
  createIsolatedRendererSession,
  type ResourceSource,
  registerCorvaneDesktopResProtocol,
} from './resourceScheme.ts';
export { createProtocolRouter } from './router.ts';
