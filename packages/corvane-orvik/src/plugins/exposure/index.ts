export type { ExposureConfig } from './Dispatcher.ts';
export * from './DOMReady.ts';
export * from './exposurePlugin.ts';
export type { ListenerConfig } from './Listener.ts';
export * from './PubSub.ts';
export * from './registry.ts';
export * from './throttle.ts';
