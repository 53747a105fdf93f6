export * from './pageConstants.ts';
