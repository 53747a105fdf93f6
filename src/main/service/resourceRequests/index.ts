export * from './createResourceRequestHook.ts';
