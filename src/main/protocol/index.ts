export {
  registerCorvaneDesktopInnerProtocol,
  registerCorvaneDesktopProtocol,
} from './applicationScheme.ts';
export * from './notificationUris.ts';
export { registerCorvaneDesktopResProtocol } from './resourceScheme.ts';
export { createProtocolRouter } from './router.ts';
