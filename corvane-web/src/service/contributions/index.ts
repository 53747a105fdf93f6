export * from './Contributions.tsx';
export * from './contribute.ts';
export type * from './places.ts';
export * from './useContributedCommands.ts';
