export * from './createClip.ts';
export * from './environment.ts';
export * from './hiddenTextarea.ts';
export * from './images.ts';
export * from './types.ts';
export * from './writeFileToClipboard.ts';
