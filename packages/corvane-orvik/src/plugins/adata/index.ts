export * from './loadAdata.ts';
export * from './messages.ts';
export * from './renderer.ts';
