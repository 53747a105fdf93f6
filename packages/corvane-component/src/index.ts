export * from './components/index.ts';
export * from './hooks/index.ts';
export * from './icons/index.ts';
export * from './theme/index.ts';
export * from './utils/index.ts';
