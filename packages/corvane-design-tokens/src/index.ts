export * from './cssVariables.ts';
