export * from './errorCodes.ts';
export * from './limits.ts';
export * from './shortcuts.ts';
export * from './systemIds.ts';
export * from './tagColors.ts';
