export * from './requestKeys/index.ts';
