export * from './itemType.ts';
export * from './mailStatus.ts';
export * from './navigation.ts';
export * from './popAccount.ts';
